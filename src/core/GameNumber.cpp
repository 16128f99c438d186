/*
 * Builds the number texts that the player sees, and fills them into translated sentences. The
 * formatters first make plain text with a decimal point, then GroupDigits or LocalizeDecimalPoint
 * adapts it to the one shared separator. That separator has to be set before formatting; until
 * then it is a comma.
 */
#include "core/GameNumber.h"

#include "core/constants/Social.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <limits>
#include <vector>

namespace lantern::GameUtil {

namespace {

constexpr int UnitCount = 52;

std::string_view thousandsSeparator = ",";

// A to Z, then AA to AZ.
std::string GetUnit(int index)
{
    // Larger numbers than the units cover all share the last one, AZ.
    index = std::min(index, UnitCount - 1);
    const std::string letter(1, static_cast<char>('A' + index % 26));
    return index < 26 ? letter : "A" + letter;
}

std::string GroupDigits(std::string digits)
{
    // A minus sign is not a digit; without this offset -123 would become -,123.
    const std::size_t first = digits.starts_with('-') ? 1 : 0;
    for (std::size_t index = digits.size(); index > first + 3;) {
        // Works from the end, so an insertion doesn't shift the places still to come: 1234567,
        // 1234,567, 1,234,567.
        index -= 3;
        digits.insert(index, thousandsSeparator);
    }
    return digits;
}

// Languages that separate thousands by a comma have a decimal point, and all others a decimal comma.
std::string LocalizeDecimalPoint(std::string number)
{
    if (thousandsSeparator != ",")
        std::ranges::replace(number, '.', ',');
    return number;
}

} // namespace

std::string FillPlaceholders(std::string_view text, std::initializer_list<std::string> values)
{
    std::string filled;
    for (std::size_t position = 0; position < text.size(); ++position) {
        const std::string_view rest = text.substr(position);
        // Only a single digit between braces counts. A character below '0' wraps to a huge
        // unsigned index, so it fails the next check and the text stays as it is. Inserted values
        // are not scanned again.
        const std::size_t index = rest.size() > 2 && rest[0] == '{' && rest[2] == '}' ? rest[1] - '0' : values.size();
        if (index < values.size()) {
            filled += values.begin()[index];
            position += 2;
        } else {
            filled += rest[0];
        }
    }
    return filled;
}

void SetThousandsSeparator(std::string_view separator)
{
    thousandsSeparator = separator;
}

std::string FormatDecimals(double number)
{
    return LocalizeDecimalPoint(fmt::format("{:.15g}", number));
}

std::string FormatDecimals(float number)
{
    return LocalizeDecimalPoint(fmt::format("{:.7g}", number));
}

std::string FormatDecimals(double number, int decimals)
{
    return LocalizeDecimalPoint(fmt::format("{:.{}f}", number, decimals));
}

std::string FormatThousands(std::int64_t number)
{
    return GroupDigits(fmt::format("{}", number));
}

std::string FormatThousands(double number)
{
    const double rounded = std::round(number);
    if (rounded == 0 && number != 0)
        return {};
    return GroupDigits(fmt::format("{:.0f}", rounded));
}

std::string FormatBigNumber(double number)
{
    // Infinity stays infinite however often it is divided, so the loop below would not end.
    if (!std::isfinite(number))
        number = std::numeric_limits<double>::max();
    std::vector<int> groups; // of three digits, the lowest first
    // What remains after the top group is a fraction below 0.001, while a real further group is at
    // least 1. The threshold between them stops 1234.5 at the groups 234 and 1.
    while (number > 0.01) {
        groups.push_back(static_cast<int>(std::fmod(number, 1000)));
        number = (number - groups.back()) / 1000;
    }
    if (groups.size() < 2)
        return std::to_string(groups.empty() ? 0 : groups[0]);

    const int top = groups.back();
    // Padding keeps inner zeros: 1050 has the groups 50 and 1, so "050" gives 1.05A and not 1.50A.
    const std::string next = fmt::format("{:03}", groups[groups.size() - 2]);
    const std::string unit = GetUnit(static_cast<int>(groups.size()) - 2);
    if (top >= 100)
        return fmt::format("{}{}", top, unit);
    return LocalizeDecimalPoint(fmt::format("{}.{}{}", top, next.substr(0, top >= 10 ? 1 : 2), unit));
}

int GetTierIndex(double rating)
{
    const auto& thresholds = GameConstants::TierThresholds;
    // Counts the thresholds that are not above the rating: 300 reaches 0, 100 and 300, so its tier
    // is 3.
    return static_cast<int>(std::ranges::upper_bound(thresholds, rating) - thresholds.begin());
}

} // namespace lantern::GameUtil
