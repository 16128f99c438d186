// Maps the members of a sparse enumeration to dense array indices, so that an array can replace a hash map:
//
//     std::array<double, DenseIndexCount<SkillEffectType>> sums;
//     sums[GetDenseIndex(SkillEffectType::ACTION_STUN)] += 1;
#pragma once

#include "core/Enumeration.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace lantern {

// The text of an enumeration reads "NONE = -1, GOLD, CRYSTAL": a member without a number follows the one before it.
// Calls visit(name, number, isReal) for each; NONE and MAX aren't real ones.
template <class Function>
constexpr void VisitEnumMembers(std::string_view text, Function visit)
{
    constexpr auto trim = [](std::string_view word) {
        const auto first = std::min(word.find_first_not_of(" \n"), word.size());
        return word.substr(first, word.find_last_not_of(" \n") + 1 - first);
    };
    std::int32_t number = -1;
    while (!text.empty()) {
        const auto comma = std::min(text.find(','), text.size());
        const std::string_view member = text.substr(0, comma);
        text.remove_prefix(std::min(comma + 1, text.size()));

        ++number;
        const auto equals = member.find('=');
        if (equals != member.npos) {
            const std::string_view digits = trim(member.substr(equals + 1));
            number = 0;
            for (const char digit : digits)
                number = digit == '-' ? number : number * 10 + (digit - '0');
            number = digits.starts_with('-') ? -number : number;
        }
        const std::string_view name = trim(member.substr(0, equals));
        visit(name, number, name != "NONE" && name != "None" && name != "MAX" && name != "Max");
    }
}

struct EnumRange
{
    std::int32_t first = 0; // number of the first real member
    std::int32_t last = 0;
    std::size_t count = 0;
};

template <NamedEnum E>
inline constexpr EnumRange RangeOfEnum = [] {
    EnumRange range;
    VisitEnumMembers(EnumText(E{}), [&](std::string_view, std::int32_t number, bool isReal) {
        if (isReal)
            range = {range.count == 0 ? number : range.first, number, range.count + 1};
    });
    return range;
}();

// Indices by number, from 1 on. All numbers without a real member share index 0.
template <NamedEnum E>
inline constexpr auto DenseIndexes = [] {
    constexpr EnumRange range = RangeOfEnum<E>;
    std::array<std::uint16_t, static_cast<std::size_t>(range.last - range.first + 1)> indexes{};
    std::uint16_t index = 0;
    VisitEnumMembers(EnumText(E{}), [&](std::string_view, std::int32_t number, bool isReal) {
        if (isReal)
            indexes[static_cast<std::size_t>(number - range.first)] = ++index;
    });
    return indexes;
}();

template <NamedEnum E>
inline constexpr std::size_t DenseIndexCount = RangeOfEnum<E>.count + 1;

template <NamedEnum E>
constexpr std::size_t GetDenseIndex(E member)
{
    const std::int32_t number = ToInt(member);
    return number >= RangeOfEnum<E>.first && number <= RangeOfEnum<E>.last
               ? DenseIndexes<E>[static_cast<std::size_t>(number - RangeOfEnum<E>.first)]
               : 0;
}

} // namespace lantern
