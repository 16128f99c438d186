// A text while it is being written: where the next letter goes, and how long the text may get.
#pragma once

#include <string>
#include <string_view>

namespace lantern {

// The length of a text in UTF-16 units, as limits of names and messages count it.
size_t CountUtf16(std::string_view text);

class TextEdit
{
public:
    const std::string& GetText() const { return m_text; }
    void SetText(std::string text);               // the cursor goes to its end
    size_t GetCursor() const { return m_cursor; } // in bytes

    void SetLimit(size_t utf16Units) { m_limit = utf16Units; } // 0: none
    void SetDigitsOnly(bool digits) { m_digits = digits; }

    // Letters that are not allowed, or no longer fit, are left out.
    void Insert(std::string_view text);
    void MoveLeft() { m_cursor = FindBefore(); }
    void MoveRight() { m_cursor = FindAfter(); }
    void MoveHome() { m_cursor = 0; }
    void MoveEnd() { m_cursor = m_text.size(); }
    void Backspace();
    void Delete();

private:
    size_t FindBefore() const; // the beginning of the letter before the cursor, its marks included
    size_t FindAfter() const;

    std::string m_text;
    size_t m_cursor = 0;
    size_t m_limit = 0;
    bool m_digits = false;
};

} // namespace lantern
