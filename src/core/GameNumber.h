// Numbers as players read them, and texts with places for values.
#pragma once

#include <cstdint>
#include <fmt/format.h>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>

namespace lantern::GameUtil {

// Fills {0}, {1} ... Anything else stays as it is: texts come from translators, and values may hold braces.
std::string FillPlaceholders(std::string_view text, std::initializer_list<std::string> values);

// What stands between thousands from now on, and so what stands before decimals. Choosing a language sets it.
void SetThousandsSeparator(std::string_view separator);

// 12.5, as the player's language writes it: as many decimals as it takes, or exactly so many.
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

std::string FormatThousands(std::int64_t number); // 1,234,567, as the player's language writes it
std::string FormatThousands(double number);       // without decimals; less than a half shows nothing at all
inline std::string FormatThousands(int number)
{
    return FormatThousands(std::int64_t(number));
}
// Three digits and a unit: 999, 1.23A, 12.3B, 123C. Digits are cut, never rounded up.
std::string FormatBigNumber(double number);

int GetTierIndex(double rating); // 1 to 20; 0 below zero

} // namespace lantern::GameUtil
