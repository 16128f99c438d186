/*
 * Decides whether a name may be used, and returns the first rule that it breaks, or nothing when
 * it passes. ValidateName walks the UTF-8 text twice with MeasureName, once for the length and
 * once for the kind of letters. ValidateTypedName builds on it and adds the rules that depend on
 * the device and the game's language. IsReservedNickName is separate from both, so a caller that
 * needs it has to ask for it as well.
 */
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

constexpr size_t MinLength = 2; // in units of UTF-16, as in the documents
constexpr size_t MaxLength = 12;

using IsAllowed = bool (*)(utf8proc_int32_t codePoint);

// Visible letters and digits of any script.
bool IsLetterOrDigit(utf8proc_int32_t codePoint)
{
    const utf8proc_property_t& property = *utf8proc_get_property(codePoint);
    const int category = property.category;
    // Some letters draw nothing, such as the Hangul filler, and are refused as ignorable.
    // Combining marks lie between the two category ranges and are refused, too.
    return !property.ignorable && ((category >= UTF8PROC_CATEGORY_LU && category <= UTF8PROC_CATEGORY_LO) ||
                                   (category >= UTF8PROC_CATEGORY_ND && category <= UTF8PROC_CATEGORY_NO));
}

// Where the device speaks Korean, names are written in Hangul or Latin letters.
bool IsHangulOrLatin(utf8proc_int32_t codePoint)
{
    // isalnum is defined only for small values, so the test for ASCII has to come first. The range
    // has whole syllables: a single consonant such as U+3131 is refused.
    return (codePoint < 128 && std::isalnum(codePoint)) || (codePoint >= 0xAC00 && codePoint <= 0xD7A3);
}

// The length of the name; none when it has other letters than those that are allowed.
std::optional<size_t> MeasureName(std::string_view name, IsAllowed isAllowed)
{
    size_t units = 0;
    const auto* text = reinterpret_cast<const utf8proc_uint8_t*>(name.data());
    auto remaining = static_cast<utf8proc_ssize_t>(name.size());
    bool bAllowed = true;
    while (remaining > 0) {
        utf8proc_int32_t codePoint = 0;
        const utf8proc_ssize_t length = utf8proc_iterate(text, remaining, &codePoint);
        // Broken UTF-8 has no length. ValidateName reports it as a Length error.
        if (length < 1)
            return std::nullopt;
        // A code point above 0xFFFF takes two units, so one such letter already reaches MinLength.
        units += codePoint > 0xFFFF ? 2 : 1;
        bAllowed &= isAllowed(codePoint);
        text += length;
        remaining -= length;
    }
    return bAllowed ? std::optional(units) : std::nullopt;
}

} // namespace

std::optional<NameError> ValidateName(std::string_view name)
{
    const std::optional<size_t> units = MeasureName(name, [](utf8proc_int32_t) { return true; });
    if (!units || *units < MinLength || *units > MaxLength)
        return NameError::Length;
    // Tested before the letters, where a space would fail as well but with a less helpful error.
    if (name.find(' ') != std::string_view::npos)
        return NameError::Space;
    if (!MeasureName(name, IsLetterOrDigit))
        return NameError::Letters;
    return std::nullopt;
}

std::optional<NameError> ValidateTypedName(const std::string& name, std::string_view deviceLanguage)
{
    if (const auto error = ValidateName(name))
        return error;
    if (deviceLanguage == "ko" && !MeasureName(name, IsHangulOrLatin))
        return NameError::Letters;
    if (Player().Chat().HasForbiddenWord(name))
        return NameError::BlockedWord;
    return std::nullopt;
}

bool IsReservedNickName(std::string_view name)
{
    // Both sides are reduced to skeletons, so that two spellings that look alike compare as equal.
    const std::string skeleton = GetConfusableSkeleton(name);
    return std::ranges::any_of(Tables().GetNickNameList(), [&skeleton](const std::string& reserved) {
        return GetConfusableSkeleton(reserved) == skeleton;
    });
}

} // namespace lantern
