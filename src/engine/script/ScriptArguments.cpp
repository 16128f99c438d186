/*
 * Cuts the text after a script command into words, numbers, positions and times. TakeWord shortens
 * the line it is given, so a caller can take the first words and use the rest. ParsePosition and
 * ParseSeconds build on ParseNumber, which answers bad text with nullopt; ParseSeconds turns that
 * into a ScriptError.
 */
#include "engine/script/ScriptArguments.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>

namespace lantern {

std::string TakeWord(std::string& line)
{
    const size_t end = std::min(line.find(' '), line.size());
    std::string word = line.substr(0, end);
    // The spaces after the word go too: "a  b c" leaves "b c". After the last word, min turns npos
    // into the size, and the line becomes empty.
    line.erase(0, std::min(line.find_first_not_of(' ', end), line.size()));
    return word;
}

std::optional<double> ParseNumber(std::string_view text)
{
    std::string digits(text);
    std::erase(digits, ',');
    double number = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    // from_chars stops at the first foreign character, so comparing `end` rejects "12x".
    if (digits.empty() || error != std::errc() || end != digits.data() + digits.size())
        return std::nullopt;
    return number;
}

std::optional<Vec2> ParsePosition(std::string_view text)
{
    const size_t comma = text.find(',');
    if (comma == std::string_view::npos)
        return std::nullopt;
    const auto x = ParseNumber(text.substr(0, comma));
    const auto y = ParseNumber(text.substr(comma + 1));
    if (!x || !y)
        return std::nullopt;
    return Vec2{static_cast<float>(*x), static_cast<float>(*y)};
}

double ParseSeconds(std::string_view text)
{
    static constexpr std::pair<char, int> units[] = {{'s', 1}, {'m', 60}, {'h', 3600}, {'d', 86400}};
    std::string_view digits = text;
    int unit = 1;
    for (const auto& [letter, seconds] : units)
        if (text.ends_with(letter)) {
            unit = seconds;
            digits.remove_suffix(1);
        }
    const auto number = ParseNumber(digits);
    // Written as a negation so that NaN is refused too. The limit applies before the unit: "2d" is
    // checked as 2 and gives 172800.
    if (!number || !(*number >= 0 && *number < 1e9))
        throw ScriptError(fmt::format("Invalid time \"{}\": expected one such as 90, 5m, 26h or 2d.", text));
    return *number * unit;
}

} // namespace lantern
