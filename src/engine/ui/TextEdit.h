// The text of an input field while it is edited, with its cursor and its limits.
#pragma once

#include <string>
#include <string_view>

namespace lantern {

// Length in UTF-16 code units, in which limits of names and messages are measured.
size_t CountUtf16(std::string_view text);

class TextEdit
{
public:
    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);               // moves the cursor to its end
    size_t GetCursor() const { return m_cursor; } // in bytes

    void SetLimit(size_t utf16Units) { m_limit = utf16Units; } // 0: none
    void SetDigitsOnly(bool digits) { m_digits = digits; }

    // Skips characters that aren't allowed, and stops at the limit.
    void Insert(std::string_view text);
    void MoveLeft() { m_cursor = FindBefore(); }
    void MoveRight() { m_cursor = FindAfter(); }
    void MoveHome() { m_cursor = 0; }
    void MoveEnd() { m_cursor = m_text.size(); }
    void Backspace();
    void Delete();

private:
    // Neighbours of the cursor at the boundaries of grapheme clusters.
    size_t FindBefore() const;
    size_t FindAfter() const;

    std::string m_text;
    size_t m_cursor = 0;
    size_t m_limit = 0;
    bool m_digits = false;
};

} // namespace lantern
