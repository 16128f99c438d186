#include "features/social/NameRules.h"

#include "core/ConfusableSkeleton.h"
#include "features/social/ChatData.h"
#include "player/PlayerData.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cctype>
#include <utf8proc.h>

namespace lantern {

namespace {

constexpr size_t Shortest = 2; // in units of UTF-16, as in the documents
constexpr size_t Longest = 12;

using IsAllowed = bool (*)(utf8proc_int32_t letter);

// Letters and digits of any script, as far as one sees them.
bool IsPlain(utf8proc_int32_t letter)
{
    const utf8proc_property_t& property = *utf8proc_get_property(letter);
    const int category = property.category;
    return !property.ignorable && ((category >= UTF8PROC_CATEGORY_LU && category <= UTF8PROC_CATEGORY_LO) ||
                                   (category >= UTF8PROC_CATEGORY_ND && category <= UTF8PROC_CATEGORY_NO));
}

// Where the device speaks Korean, names are written in Hangul or Latin letters.
bool IsKorean(utf8proc_int32_t letter)
{
    return (letter < 128 && std::isalnum(letter)) || (letter >= 0xAC00 && letter <= 0xD7A3);
}

// How long the name is; none when it holds anything else than what is allowed.
std::optional<size_t> MeasureName(std::string_view name, IsAllowed isAllowed)
{
    size_t units = 0;
    const auto* text = reinterpret_cast<const utf8proc_uint8_t*>(name.data());
    auto left = static_cast<utf8proc_ssize_t>(name.size());
    bool bAllowed = true;
    while (left > 0) {
        utf8proc_int32_t letter = 0;
        const utf8proc_ssize_t length = utf8proc_iterate(text, left, &letter);
        if (length < 1)
            return std::nullopt;
        units += letter > 0xFFFF ? 2 : 1;
        bAllowed &= isAllowed(letter);
        text += length;
        left -= length;
    }
    return bAllowed ? std::optional(units) : std::nullopt;
}

} // namespace

std::optional<NameFault> FindNameFault(std::string_view name)
{
    const std::optional<size_t> units = MeasureName(name, [](utf8proc_int32_t) { return true; });
    if (!units || *units < Shortest || *units > Longest)
        return NameFault::Length;
    if (name.find(' ') != std::string_view::npos)
        return NameFault::Space;
    if (!MeasureName(name, IsPlain))
        return NameFault::Letters;
    return std::nullopt;
}

std::optional<NameFault> FindTypedNameFault(const std::string& name, std::string_view deviceLanguage)
{
    if (const auto fault = FindNameFault(name))
        return fault;
    if (deviceLanguage == "ko" && !MeasureName(name, IsKorean))
        return NameFault::Letters;
    if (Player().Chat().HasForbiddenWord(name))
        return NameFault::BlockedWord;
    return std::nullopt;
}

bool IsReservedNickName(std::string_view name)
{
    const std::string look = GetConfusableSkeleton(name);
    return std::ranges::any_of(Tables().GetNickNameList(), [&look](const std::string& reserved) {
        return GetConfusableSkeleton(reserved) == look;
    });
}

} // namespace lantern
