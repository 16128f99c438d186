#include "engine/draw/LineBreaks.h"

#include <algorithm>
#include <string>
#include <thai/thwbrk.h>

namespace lantern {

namespace {

// Not Hangul, which breaks at spaces, nor Thai, which needs a dictionary.
bool IsIdeograph(char32_t character)
{
    return (character >= 0x2E80 && character < 0xA000) || (character >= 0xF900 && character < 0xFB00) ||
           (character >= 0xFF00 && character < 0xFFF0) || (character >= 0x20000 && character < 0x32000);
}

bool IsThai(char32_t character)
{
    return character >= 0x0E00 && character < 0x0E80;
}

bool IsWord(char32_t character)
{
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z') || character >= 0xC0;
}

bool IsDash(char32_t character)
{
    return character == 0x2013 || character == 0x2014;
}

bool MayNotBegin(char32_t character)
{
    static const std::u32string characters =
        U"!%),.:;?]}"
        U"¢°’”…‥、。々〉》」』】〕〗〙〟ー・゛゜ゝゞ～！％），．：；？］｝｡｣､･ぁぃぅ"
        U"ぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶ"
        U"ๆ"; // repeats the Thai word before it
    return characters.find(character) != std::u32string::npos;
}

bool MayNotEnd(char32_t character)
{
    static const std::u32string characters = U"$([{£¥‘“〈《「『【〔〖〘〝＄（［｛｢￥";
    return characters.find(character) != std::u32string::npos;
}

bool MayBreak(char32_t before, char32_t after)
{
    if (after == ' ')
        return false;
    if (before == ' ' || before == 0x200B)
        return !IsDash(after) && !MayNotBegin(after); // such as a dash, or French punctuation
    if (before == '-' || before == '/' || before == 0x2014)
        return IsWord(after) && !IsDash(after) && !MayNotBegin(after);
    if (!IsIdeograph(before) && !IsIdeograph(after))
        return false;
    return !MayNotBegin(after) && !MayNotEnd(before);
}

void FindThaiBreaks(std::u32string_view word, char* breaks)
{
    static ThBrk* const dictionary = th_brk_new(nullptr);
    if (!dictionary)
        return;
    const std::wstring characters(word.begin(), word.end());
    std::vector<int> positions(word.size());
    const int count = th_brk_wc_find_breaks(dictionary, characters.c_str(), positions.data(), positions.size());
    for (int i = 0; i < count; ++i)
        breaks[positions[i]] = true;
}

} // namespace

void FindLineBreaks(std::u32string_view text, std::vector<char>& breaks)
{
    breaks.assign(text.size() + 1, false);
    for (size_t i = 1; i < text.size(); ++i)
        breaks[i] = MayBreak(text[i - 1], text[i]);
    for (size_t i = 0; i < text.size();) {
        const size_t end = std::find_if_not(text.begin() + i, text.end(), IsThai) - text.begin();
        if (end > i)
            FindThaiBreaks(text.substr(i, end - i), &breaks[i]);
        i = end + 1;
    }
}

} // namespace lantern
