// Formatting of numbers and placeholders for the player's language.
#pragma once

#include <cstdint>
#include <fmt/format.h>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>

namespace lantern::GameUtil {

// Replaces {0}, {1} ... Other braces stay: texts come from translators, and values may contain braces.
std::string FillPlaceholders(std::string_view text, std::initializer_list<std::string> values);

// Also decides the decimal separator. GameOptions::SetLanguage calls it.
void SetThousandsSeparator(std::string_view separator);

// 12.5, in the player's language; with as many decimals as needed, or a fixed number of them.
std::string FormatDecimals(double number);
std::string FormatDecimals(float number);
std::string FormatDecimals(double number, int decimals);

template <class Value>
std::string FormatValue(const Value& value)
{
    if constexpr (std::is_floating_point_v<Value>)
        return FormatDecimals(value);
    else
        return fmt::format("{}", value);
}

template <class... Values>
std::string Format(std::string_view text, const Values&... values)
{
    return FillPlaceholders(text, {FormatValue(values)...});
}

std::string FormatThousands(std::int64_t number); // 1,234,567, in the player's language
std::string FormatThousands(double number);       // without decimals; empty for a fraction below 0.5
inline std::string FormatThousands(int number)
{
    return FormatThousands(std::int64_t(number));
}
// Abbreviates to three digits and a unit: 999, 1.23A, 12.3B, 123C. Always rounds down.
std::string FormatBigNumber(double number);

int GetTierIndex(double rating); // 1 to 20; 0 below zero

} // namespace lantern::GameUtil
