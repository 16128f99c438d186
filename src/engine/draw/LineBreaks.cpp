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

bool IsDigit(char32_t character)
{
    return character >= '0' && character <= '9';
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
        U"!%),.:;?]}»"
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
    if (IsDigit(before) || (!IsIdeograph(before) && !IsIdeograph(after)))
        return false;
    return !MayNotBegin(after) && !MayNotEnd(before);
}

bool IsClauseEnd(char32_t character)
{
    return std::u32string_view(U" \u3000、。！？：…").find(character) != std::u32string_view::npos;
}

// True if the word goes on in kanji: in お客 after a prefix, in 引っ越す and 取り戻す after the stem of a verb.
bool IsMiddleOfWord(std::u32string_view hiragana)
{
    const char32_t last = hiragana.back();
    return last == U'お' || last == U'ご' || last == U'っ' ||
           (hiragana.size() == 1 && std::u32string_view(U"きぎちりびみけげせべめれえん").find(last) != hiragana.npos);
}

enum class Letter
{
    Other,
    Hiragana,
    Katakana,
    Kanji // digits and Latin letters too
};

Letter GetLetter(char32_t character)
{
    if (character >= 0x3041 && character < 0x30A0)
        return Letter::Hiragana;
    if (character >= 0x30A0 && character < 0x3100)
        return Letter::Katakana;
    const bool isLatin = character < 0x80 && (IsWord(character) || IsDigit(character));
    return isLatin || (character >= 0x3400 && character < 0xA000) ? Letter::Kanji : Letter::Other;
}

bool IsKana(char32_t character)
{
    return GetLetter(character) == Letter::Hiragana || GetLetter(character) == Letter::Katakana;
}

// Japanese has no spaces. A phrase usually begins with kanji or katakana and ends in hiragana, so that lines break
// after hiragana. Chinese has no kana and breaks anywhere.
void KeepJapanesePhrases(std::u32string_view text, std::vector<char>& breaks)
{
    if (std::ranges::none_of(text, IsKana))
        return;
    for (size_t begin = 0, end = 0; begin < text.size(); begin = end) {
        const Letter letter = GetLetter(text[begin]);
        for (end = begin + 1; end < text.size() && GetLetter(text[end]) == letter;)
            ++end;
        if (letter == Letter::Other)
            continue;
        std::fill(breaks.begin() + begin + 1, breaks.begin() + end, false);
        if (letter != Letter::Hiragana)
            continue;
        if (begin > 0 && !IsClauseEnd(text[begin - 1]))
            breaks[begin] = false;
        if (IsMiddleOfWord(text.substr(begin, end - begin)))
            breaks[end] = false;
    }
}

// Whether only punctuation follows in the paragraph. A line with a single ideograph looks like a mistake.
bool IsLastIdeograph(std::u32string_view text, size_t i)
{
    const auto next = std::find_if_not(text.begin() + i + 1, text.end(), MayNotBegin);
    return IsIdeograph(text[i]) && (next == text.end() || *next == '\n');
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
    for (size_t i = 1; i < text.size(); ++i) {
        const bool isQuoteBegin = text[i - 1] == ' ' && i > 1 && text[i - 2] == U'«'; // French ones have a space there
        breaks[i] = MayBreak(text[i - 1], text[i]) && !isQuoteBegin && !IsLastIdeograph(text, i);
    }
    KeepJapanesePhrases(text, breaks);
    for (size_t i = 0; i < text.size();) {
        const size_t end = std::find_if_not(text.begin() + i, text.end(), IsThai) - text.begin();
        if (end > i)
            FindThaiBreaks(text.substr(i, end - i), &breaks[i]);
        if (end > i && i > 1 && text[i - 1] == ' ' && IsDigit(text[i - 2]))
            breaks[i] = false; // a number keeps its unit
        i = end + 1;
    }
}

} // namespace lantern
