#include "features/social/NameRules.h"

#include "engine/device/Device.h"
#include "features/social/ChatData.h"
#include "player/PlayerData.h"

#include <cctype>
#include <utf8proc.h>

namespace lantern {

namespace {

constexpr size_t Shortest = 2; // in units of UTF-16, as in the documents
constexpr size_t Longest = 12;

struct Letters
{
    size_t units = 0;
    bool bPlain = true; // letters and digits and nothing else
};

// Where the device speaks Korean, names are written in Hangul or Latin letters.
bool IsPlain(utf8proc_int32_t letter, bool bKorean)
{
    if (bKorean)
        return (letter < 128 && std::isalnum(letter)) || (letter >= 0xAC00 && letter <= 0xD7A3);
    const utf8proc_category_t category = utf8proc_category(letter);
    return (category >= UTF8PROC_CATEGORY_LU && category <= UTF8PROC_CATEGORY_LO) ||
           (category >= UTF8PROC_CATEGORY_ND && category <= UTF8PROC_CATEGORY_NO);
}

Letters ReadLetters(const std::string& name)
{
    const bool bKorean = GetSystemLanguage() == "ko";
    Letters letters;
    const auto* text = reinterpret_cast<const utf8proc_uint8_t*>(name.data());
    auto left = static_cast<utf8proc_ssize_t>(name.size());
    while (left > 0) {
        utf8proc_int32_t letter = 0;
        const utf8proc_ssize_t length = utf8proc_iterate(text, left, &letter);
        if (length < 1)
            return {.bPlain = false};
        letters.units += letter > 0xFFFF ? 2 : 1;
        letters.bPlain &= IsPlain(letter, bKorean);
        text += length;
        left -= length;
    }
    return letters;
}

} // namespace

std::optional<NameFault> FindNameFault(const std::string& name)
{
    const Letters letters = ReadLetters(name);
    if (letters.units < Shortest || letters.units > Longest)
        return NameFault::Length;
    if (name.find(' ') != std::string::npos)
        return NameFault::Space;
    if (!letters.bPlain)
        return NameFault::Letters;
    if (Player().Chat().HasForbiddenWord(name))
        return NameFault::BlockedWord;
    return std::nullopt;
}

} // namespace lantern
