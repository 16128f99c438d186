#include "engine/app/CommandLine.h"

#include "engine/device/Clock.h"
#include "engine/device/Paths.h"
#include "engine/documents/WorldAddress.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <fmt/format.h>
#include <regex>

namespace lantern {

namespace {

template <class Number>
Number ParseNumber(const std::string& name, const std::string& text)
{
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        throw ArgumentError(
            fmt::format("{} expects a {}number, not \"{}\".", name, std::is_integral_v<Number> ? "whole " : "", text));
    return number;
}

// "2027-01-15", "2027-01-15T12:00" or "2027-01-15T12:00:30", in universal time.
UtcTime ParseDate(const std::string& text)
{
    static const std::regex form(R"((\d{4})-(\d\d)-(\d\d)(?:T(\d\d):(\d\d)(?::(\d\d))?)?)");
    std::smatch parts;
    if (std::regex_match(text, parts, form)) {
        const auto part = [&](size_t index) { return parts[index].matched ? std::stoi(parts[index]) : 0; };
        const auto month = std::chrono::month(static_cast<unsigned>(part(2)));
        const auto day = std::chrono::day(static_cast<unsigned>(part(3)));
        const std::chrono::year_month_day date(std::chrono::year(part(1)), month, day);
        const std::chrono::seconds time(part(4) * 3600 + part(5) * 60 + part(6));
        if (date.ok() && part(4) < 24 && part(5) < 60 && part(6) < 60)
            return std::chrono::sys_days(date) + time;
    }
    throw ArgumentError(fmt::format("--date expects a time such as 2027-01-15T12:00, not \"{}\".", text));
}

// A folder, or the address of a service.
void ChooseWorld(const std::string& text)
{
    Paths::Get().worldAddress.clear();
    if (!LooksLikeWorldAddress(text)) {
        Paths::Get().world = std::filesystem::absolute(text);
        return;
    }
    try {
        Paths::Get().worldAddress = ParseWorldAddress(text).GetText();
    } catch (const std::runtime_error& error) {
        throw ArgumentError(error.what());
    }
}

} // namespace

void CommandLine::Add(std::string name, std::string value, std::string help,
                      std::function<void(const std::string&)> take)
{
    m_options.push_back({std::move(name), std::move(value), std::move(help), std::move(take)});
}

void CommandLine::Add(std::string name, std::string value, std::string help, std::string& target)
{
    Add(std::move(name), std::move(value), std::move(help), [&target](const std::string& text) { target = text; });
}

void CommandLine::Add(std::string name, std::string value, std::string help, std::filesystem::path& target)
{
    Add(std::move(name), std::move(value), std::move(help),
        [&target](const std::string& text) { target = std::filesystem::absolute(text); });
}

void CommandLine::Add(std::string name, std::string value, std::string help, int& target)
{
    Add(name, std::move(value), std::move(help),
        [name, &target](const std::string& text) { target = ParseNumber<int>(name, text); });
}

void CommandLine::Add(std::string name, std::string value, std::string help, double& target)
{
    Add(name, std::move(value), std::move(help),
        [name, &target](const std::string& text) { target = ParseNumber<double>(name, text); });
}

void CommandLine::AddFlag(std::string name, std::string help, bool& target)
{
    Add(std::move(name), "", std::move(help), [&target](const std::string&) { target = true; });
}

void CommandLine::AddPositional(std::string value, std::string help, std::vector<std::string>& target)
{
    m_positional = {"", std::move(value), std::move(help),
                    [&target](const std::string& text) { target.push_back(text); }};
}

void CommandLine::Read(std::span<const std::string> arguments)
{
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string& argument = arguments[i];
        if (!argument.starts_with("--")) {
            if (!m_positional)
                throw ArgumentError(fmt::format("Unexpected argument \"{}\"; --help lists the options.", argument));
            m_positional->take(argument);
            continue;
        }
        const size_t equals = std::min(argument.find('='), argument.size());
        const std::string name = argument.substr(0, equals);
        const auto option = std::ranges::find(m_options, name, &Option::name);
        if (option == m_options.end())
            throw ArgumentError(fmt::format("Unknown option {}; --help lists the options.", name));
        const bool hasValue = equals < argument.size();
        if (option->value.empty() && hasValue)
            throw ArgumentError(fmt::format("{} takes no value.", name));
        if (!option->value.empty() && !hasValue && (i + 1 == arguments.size() || arguments[i + 1].starts_with("--")))
            throw ArgumentError(fmt::format("{} needs a value: {}.", name, option->value));
        option->take(option->value.empty() ? "" : hasValue ? argument.substr(equals + 1) : arguments[++i]);
    }
}

void CommandLine::Parse(int argc, char** argv)
{
    const std::string program = std::filesystem::path(argv[0]).filename();
    const std::vector<std::string> arguments(argv + 1, argv + argc);
    if (std::ranges::find(arguments, "--help") != arguments.end()) {
        PrintHelp(program);
        std::exit(0);
    }
    try {
        Read(arguments);
    } catch (const ArgumentError& error) {
        fmt::print(stderr, "{}: {}\n", program, error.what());
        std::exit(2);
    }
}

void CommandLine::PrintHelp(const std::string& program) const
{
    fmt::print("{}\n\nUsage: {}{}{}\n\n", m_purpose, program, m_options.empty() ? "" : " [OPTION...]",
               m_positional ? " " + m_positional->value : "");
    std::vector<Option> options = m_options;
    if (m_positional)
        options.insert(options.begin(), *m_positional);
    options.push_back({"--help", "", "show this help", {}});
    const auto describe = [](const Option& option) {
        return option.name + (option.name.empty() || option.value.empty() ? "" : " ") + option.value;
    };
    size_t width = 0;
    for (const Option& option : options)
        width = std::max(width, describe(option).size());
    for (const Option& option : options)
        fmt::print("  {:{}}  {}\n", describe(option), width, option.help);
}

std::optional<PixelSize> ParseSize(const std::string& text)
{
    PixelSize size;
    int end = 0;
    const bool read = std::sscanf(text.c_str(), "%5dx%5d%n", &size.width, &size.height, &end) == 2;
    if (!read || end != static_cast<int>(text.size()) || size.width < 1 || size.height < 1)
        return std::nullopt;
    return size;
}

CommonOptions::CommonOptions(CommandLine& line, const std::vector<std::string>& chosen)
{
    const auto add = [&](const char* name, const char* value, const char* help, auto&& target) {
        if (chosen.empty() || std::ranges::find(chosen, name) != chosen.end())
            line.Add(name, value, help, target);
    };
    add("--profile", "FOLDER", "the player's settings and account", Paths::Get().profile);
    add("--world", "FOLDER|ADDRESS", "a local world's folder, or a server's address", [this](const std::string& text) {
        ChooseWorld(text);
        hasWorld = true;
    });
    if (std::ranges::find(chosen, "--world FOLDER") != chosen.end())
        line.Add("--world", "FOLDER", fmt::format("the world's folder, by default {}", Paths::Get().world.string()),
                 [](const std::string& text) {
                     ChooseWorld(text);
                     if (!Paths::Get().worldAddress.empty())
                         throw ArgumentError("--world expects a folder here, not a server's address.");
                 });
    add("--timeout", "SECONDS", "how long to wait for a server's answer", Paths::Get().worldTimeout);
    add("--player", "FILE|starter|late|grown", "load this player", player);
    add("--seed", "N", "seed for random numbers, to repeat a run exactly",
        [this](const std::string& text) { seed = ParseNumber<uint64_t>("--seed", text); });
    add("--date", "TIME", "start at this time (UTC), such as 2027-01-15T12:00",
        [](const std::string& text) { Clock::Get().SetUtcNow(ParseDate(text)); });
    add("--language", "NAME", "language of the texts, such as ENG, KOR, JAP, CHI, CHI_SIM, German", language);
}

} // namespace lantern
