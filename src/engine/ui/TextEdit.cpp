#include "engine/ui/TextEdit.h"

#include <algorithm>
#include <utf8proc.h>

namespace lantern {

namespace {

// Of the digits that Japanese input methods and Thai keyboards type.
constexpr utf8proc_int32_t OtherZeros[] = {0xFF10, 0x0E50};

struct Character
{
    utf8proc_int32_t code = 0;
    size_t length = 0; // in bytes; 0: invalid
};

Character ReadCharacter(std::string_view text, size_t index)
{
    Character character;
    const auto* bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data()) + index;
    const auto length = utf8proc_iterate(bytes, static_cast<utf8proc_ssize_t>(text.size() - index), &character.code);
    if (length > 0)
        character.length = static_cast<size_t>(length);
    return character;
}

// The end of the grapheme cluster that begins there, such as a syllable with its marks, or a flag.
size_t FindGraphemeEnd(std::string_view text, size_t index)
{
    Character character = ReadCharacter(text, index);
    utf8proc_int32_t state = 0;
    while (character.length > 0) {
        index += character.length;
        if (index >= text.size())
            return text.size();
        const Character next = ReadCharacter(text, index);
        if (next.length == 0 || utf8proc_grapheme_break_stateful(character.code, next.code, &state))
            return index;
        character = next;
    }
    return text.size();
}

} // namespace

size_t CountUtf16(std::string_view text)
{
    size_t count = 0;
    for (const char byte : text) {
        const auto lead = static_cast<unsigned char>(byte);
        count += (lead & 0xC0) != 0x80; // one for each character,
        count += lead >= 0xF0;          // and another for those above U+FFFF
    }
    return count;
}

void TextEdit::SetText(std::string text)
{
    m_text = std::move(text);
    MoveEnd();
}

void TextEdit::Insert(std::string_view text)
{
    size_t room = m_limit == 0 ? text.size() : m_limit - std::min(m_limit, CountUtf16(m_text));
    for (size_t index = 0; index < text.size();) {
        const Character character = ReadCharacter(text, index);
        if (character.length == 0)
            return; // invalid UTF-8
        std::string_view bytes = text.substr(index, character.length);
        index += character.length;
        for (const utf8proc_int32_t zero : OtherZeros)
            if (m_digits && character.code >= zero && character.code <= zero + 9)
                bytes = std::string_view("0123456789").substr(static_cast<size_t>(character.code - zero), 1);
        const bool allowed =
            m_digits ? bytes[0] >= '0' && bytes[0] <= '9' : character.code >= ' ' && character.code != 127;
        const size_t units = CountUtf16(bytes);
        if (!allowed)
            continue;
        if (units > room)
            return;
        room -= units;
        m_text.insert(m_cursor, bytes);
        m_cursor += bytes.size();
    }
}

void TextEdit::Backspace()
{
    const size_t before = FindBefore();
    m_text.erase(before, m_cursor - before);
    m_cursor = before;
}

void TextEdit::Delete()
{
    m_text.erase(m_cursor, FindAfter() - m_cursor);
}

size_t TextEdit::FindBefore() const
{
    size_t index = 0;
    while (index < m_cursor) {
        const size_t end = FindGraphemeEnd(m_text, index);
        if (end >= m_cursor)
            break;
        index = end;
    }
    return index;
}

size_t TextEdit::FindAfter() const
{
    return m_cursor < m_text.size() ? FindGraphemeEnd(m_text, m_cursor) : m_cursor;
}

} // namespace lantern
