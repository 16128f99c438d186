#include "engine/ui/TextEdit.h"

#include <algorithm>
#include <utf8proc.h>

namespace lantern {

namespace {

struct Letter
{
    utf8proc_int32_t code = 0;
    size_t length = 0; // in bytes; 0 for none
};

Letter ReadLetter(std::string_view text, size_t place)
{
    Letter letter;
    const auto* bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data()) + place;
    const auto length = utf8proc_iterate(bytes, static_cast<utf8proc_ssize_t>(text.size() - place), &letter.code);
    if (length > 0)
        letter.length = static_cast<size_t>(length);
    return letter;
}

// The end of what one sees as one letter: a syllable with its marks, a flag.
size_t FindGraphemeEnd(std::string_view text, size_t place)
{
    Letter letter = ReadLetter(text, place);
    utf8proc_int32_t state = 0;
    while (letter.length > 0) {
        place += letter.length;
        if (place >= text.size())
            return text.size();
        const Letter next = ReadLetter(text, place);
        if (next.length == 0 || utf8proc_grapheme_break_stateful(letter.code, next.code, &state))
            return place;
        letter = next;
    }
    return text.size();
}

} // namespace

size_t CountUtf16(std::string_view text)
{
    size_t count = 0;
    for (const char byte : text) {
        const auto lead = static_cast<unsigned char>(byte);
        count += (lead & 0xC0) != 0x80; // each letter once,
        count += lead >= 0xF0;          // those beyond the first 65536 twice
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
    for (size_t place = 0; place < text.size();) {
        const Letter letter = ReadLetter(text, place);
        if (letter.length == 0)
            return; // not a text
        const std::string_view bytes = text.substr(place, letter.length);
        place += letter.length;
        const bool allowed =
            m_digits ? letter.code >= '0' && letter.code <= '9' : letter.code >= ' ' && letter.code != 127;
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
    size_t place = 0;
    while (place < m_cursor) {
        const size_t end = FindGraphemeEnd(m_text, place);
        if (end >= m_cursor)
            break;
        place = end;
    }
    return place;
}

size_t TextEdit::FindAfter() const
{
    return m_cursor < m_text.size() ? FindGraphemeEnd(m_text, m_cursor) : m_cursor;
}

} // namespace lantern
