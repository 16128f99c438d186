#include "engine/script/Expectation.h"

#include "engine/script/SceneSearch.h"
#include "engine/script/ScriptExtensions.h"

#include <fmt/format.h>

namespace lantern {

namespace {

std::string GetValue(const std::string& name)
{
    const auto value = ScriptValues().find(name);
    return value != ScriptValues().end() ? value->second() : ReadText(FindShown(name));
}

// Numbers count as such, however they are written; other texts can only be equal or not.
bool Compare(const std::string& left, std::string_view sign, const std::string& right)
{
    const auto leftNumber = ParseNumber(left);
    const auto rightNumber = ParseNumber(right);
    const bool numbers = leftNumber && rightNumber;
    const bool equal = numbers ? *leftNumber == *rightNumber : left == right;
    if (sign == "=" || sign == "!=")
        return equal == (sign == "=");
    if (!numbers)
        return false;
    return (equal && sign.size() == 2) || (sign[0] == '<' ? *leftNumber < *rightNumber : *leftNumber > *rightNumber);
}

std::string TakePrefix(std::string& text, std::string_view prefix)
{
    return text.starts_with(prefix) ? text.substr(prefix.size()) : "";
}

} // namespace

std::function<std::string()> ParseExpectation(const std::string& expectation)
{
    std::string rest = expectation;
    if (const std::string words = TakePrefix(rest, "text "); !words.empty())
        return [=] { return IsTextShown(words) ? "" : fmt::format("No text says \"{}\".", words); };
    if (const std::string words = TakePrefix(rest, "no text "); !words.empty())
        return [=] { return IsTextShown(words) ? fmt::format("A text says \"{}\".", words) : ""; };
    if (const std::string path = TakePrefix(rest, "shown "); !path.empty())
        return [=] { return FindShown(path), std::string(); };
    if (const std::string path = TakePrefix(rest, "hidden "); !path.empty())
        return [=] { return IsShown(path) ? fmt::format("{} is shown.", path) : ""; };
    for (const std::string_view sign : {"<=", ">=", "!=", "=", "<", ">"})
        if (const size_t position = expectation.find(fmt::format(" {} ", sign)); position != std::string::npos)
            return
                [name = expectation.substr(0, position), sign, value = expectation.substr(position + sign.size() + 2)] {
                    const std::string found = GetValue(name);
                    return Compare(found, sign, value) ? "" : fmt::format("{} is \"{}\".", name, found);
                };
    throw ScriptError(fmt::format("Invalid expectation \"{}\"; help lists the forms.", expectation));
}

} // namespace lantern
