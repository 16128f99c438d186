#include "engine/draw/LineBreaks.h"

#include <algorithm>
#include <string>
#include <thai/thwbrk.h>

namespace lantern {

namespace {

// Neither Hangul, which breaks at its spaces, nor Thai, which takes a dictionary.
bool IsIdeograph(char32_t letter)
{
    return (letter >= 0x2E80 && letter < 0xA000) || (letter >= 0xF900 && letter < 0xFB00) ||
           (letter >= 0xFF00 && letter < 0xFFF0) || (letter >= 0x20000 && letter < 0x32000);
}

bool IsThai(char32_t letter)
{
    return letter >= 0x0E00 && letter < 0x0E80;
}

bool IsWord(char32_t letter)
{
    return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') || letter >= 0xC0;
}

bool IsDash(char32_t letter)
{
    return letter == 0x2013 || letter == 0x2014;
}

bool MayNotBegin(char32_t letter)
{
    static const std::u32string letters = U"!%),.:;?]}"
                                          U"¢°’”…‥、。々〉》」』】〕〗〙〟ー・゛゜ゝゞ～！％），．：；？］｝｡｣､･ぁぃぅ"
                                          U"ぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶ";
    return letters.find(letter) != std::u32string::npos;
}

bool MayNotEnd(char32_t letter)
{
    static const std::u32string letters = U"$([{£¥‘“〈《「『【〔〖〘〝＄（［｛｢￥";
    return letters.find(letter) != std::u32string::npos;
}

bool MayBreak(char32_t before, char32_t after)
{
    if (after == ' ')
        return false;
    if (before == ' ' || before == 0x200B)
        return !IsDash(after); // it stays with the words before it
    if (before == '-' || before == '/' || before == 0x2014)
        return IsWord(after);
    if (!IsIdeograph(before) && !IsIdeograph(after))
        return false;
    return !MayNotBegin(after) && !MayNotEnd(before);
}

void FindThaiBreaks(std::u32string_view word, char* breaks)
{
    static ThBrk* const dictionary = th_brk_new(nullptr);
    if (!dictionary)
        return;
    const std::wstring letters(word.begin(), word.end());
    std::vector<int> places(word.size());
    const int count = th_brk_wc_find_breaks(dictionary, letters.c_str(), places.data(), places.size());
    for (int i = 0; i < count; ++i)
        breaks[places[i]] = true;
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
