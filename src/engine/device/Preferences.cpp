#include "engine/device/Preferences.h"

#include "engine/device/FileLock.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"

#include <fmt/format.h>
#include <optional>
#include <sstream>
#include <stdexcept>

namespace lantern {

namespace {

// A setting is a line: its name and its value, written as in a JSON object.
std::string FormatLines(const nlohmann::json& values)
{
    constexpr auto replace = nlohmann::json::error_handler_t::replace; // for invalid UTF-8
    std::string text;
    for (const auto& [name, value] : values.items())
        text += nlohmann::json(name).dump(-1, ' ', false, replace) + ": " + value.dump(-1, ' ', false, replace) + "\n";
    return text;
}

} // namespace

Preferences& Preferences::Get()
{
    static std::optional<Preferences> preferences;
    if (std::filesystem::path file = Paths::Get().profile / "preferences.txt";
        !preferences || preferences->m_file != file)
        preferences.emplace(std::move(file));
    return *preferences;
}

Preferences::Preferences(std::filesystem::path file) : m_file(std::move(file))
{
    try {
        Load();
    } catch (const std::runtime_error& error) {
        LogProblem(error.what());
    }
}

void Preferences::Load()
{
    const auto text = ReadFile(m_file);
    if (!text && std::filesystem::exists(m_file))
        throw std::runtime_error(fmt::format("{} can't be read.", m_file.string()));
    m_values = nlohmann::json::object();
    std::istringstream lines(text.value_or(""));
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        const auto setting = nlohmann::json::parse("{" + line + "}", nullptr, false);
        if (setting.is_object())
            m_values.update(setting);
        else
            LogProblem(fmt::format("{}:{}: ignored a line without a setting.", m_file.string(), number));
    }
}

void Preferences::RemoveEndingWith(std::string_view suffix)
{
    nlohmann::json removed = nlohmann::json::object();
    for (const auto& [name, value] : m_values.items())
        if (name.ends_with(suffix))
            removed[name] = nullptr;
    Store(removed, false);
}

void Preferences::Rename(const std::string& from, const std::string& to)
{
    if (const auto value = m_values.find(from); value != m_values.end())
        Store({{to, *value}, {from, nullptr}}, false);
}

void Preferences::Store(const nlohmann::json& changes, bool survivesPowerCut)
{
    m_unsaved.update(changes);
    try {
        MakePrivateFolder(m_file.parent_path());
        const FileLock lock(m_file.parent_path()); // another game reads and replaces the file too
        Load();                                    // another game may have changed the rest
        const nlohmann::json before = m_values;
        m_values.merge_patch(m_unsaved);
        if (m_values != before || survivesPowerCut)
            ReplaceFile(m_file, FormatLines(m_values), survivesPowerCut);
        m_unsaved.clear();
    } catch (const std::runtime_error& error) {
        m_values.merge_patch(m_unsaved);
        LogProblem(error.what());
    }
}

} // namespace lantern
