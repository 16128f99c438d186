#include "engine/documents/DocumentJson.h"

#include "engine/documents/DocumentTransaction.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>
#include <utility>
#include <vector>

namespace lantern {

namespace {

constexpr int MaxMapDepth = 100; // the parser is recursive

// Needs no escape sequence.
bool IsPlain(unsigned char character)
{
    return character >= ' ' && character < 0x7f && character != '"' && character != '\\';
}

class Writer
{
public:
    explicit Writer(bool allowsDeletion) : m_allowsDeletion(allowsDeletion), m_depth(allowsDeletion ? -1 : 0) {}

    void Write(const Value& value)
    {
        if (const Document* map = value.As<Document>())
            WriteMap(*map);
        else if (const std::string* text = value.As<std::string>())
            WriteText(*text);
        else if (const int64_t* whole = value.As<int64_t>())
            WriteNumber(*whole);
        else if (const double* fraction = value.As<double>())
            WriteFraction(*fraction);
        else if (const bool* flag = value.As<bool>())
            m_text += *flag ? "true" : "false";
        else if (m_allowsDeletion)
            m_text += "null";
        else
            throw AccessDenied("a deletion marker can't be stored");
    }

    void WriteMap(const Document& map)
    {
        if (++m_depth > MaxMapDepth)
            throw AccessDenied("maps are nested too deeply");
        char separator = '{';
        for (const auto& [name, value] : map) {
            m_text += std::exchange(separator, ',');
            WriteText(name);
            m_text += ':';
            Write(value);
        }
        m_text += map.IsEmpty() ? "{}" : "}";
        --m_depth;
    }

    std::string Take() { return std::move(m_text); }

private:
    void WriteText(std::string_view content)
    {
        if (std::all_of(content.begin(), content.end(), IsPlain)) {
            m_text += '"';
            m_text += content;
            m_text += '"';
        } else { // invalid UTF-8 is replaced: a document must stay readable, whatever a player typed
            m_text += nlohmann::json(content).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
        }
    }

    std::string_view WriteNumber(auto number)
    {
        std::array<char, 32> digits;
        const char* end = std::to_chars(digits.data(), digits.data() + digits.size(), number).ptr;
        const size_t start = m_text.size();
        m_text.append(digits.data(), end - digits.data());
        return std::string_view(m_text).substr(start);
    }

    void WriteFraction(double number)
    {
        if (!std::isfinite(number))
            throw AccessDenied("infinite numbers and NaN can't be stored");
        if (WriteNumber(number).find_first_of(".e") == std::string_view::npos)
            m_text += ".0";
    }

    const bool m_allowsDeletion;
    std::string m_text;
    int m_depth; // of maps; the one that holds all fields doesn't count
};

class Reader
{
public:
    Reader(std::string_view text, bool allowsDeletion)
        : m_allowsDeletion(allowsDeletion),
          m_text(text),
          m_depth(allowsDeletion ? -1 : 0)
    {
    }

    Value ReadWhole()
    {
        Value value = Read();
        SkipSpace();
        if (!m_text.empty())
            Fail();
        return value;
    }

private:
    Value Read()
    {
        SkipSpace();
        if (Take('{'))
            return ReadMap();
        if (Take('"'))
            return ReadText();
        if (TakeWord("true"))
            return true;
        if (TakeWord("false"))
            return false;
        if (m_allowsDeletion && TakeWord("null"))
            return DeleteField;
        return ReadNumber();
    }

    Document ReadMap()
    {
        if (++m_depth > MaxMapDepth)
            Fail();
        std::vector<Document::Field> fields;
        SkipSpace();
        for (bool hasMore = !Take('}'); hasMore;) {
            SkipSpace();
            Expect('"');
            std::string name = ReadText();
            SkipSpace();
            Expect(':');
            fields.push_back({std::move(name), Read()});
            SkipSpace();
            hasMore = Take(',');
            if (!hasMore)
                Expect('}');
        }
        --m_depth;
        return Document::FromFields(std::move(fields));
    }

    // After the opening quote.
    std::string ReadText()
    {
        size_t end = 0;
        while (end < m_text.size() && IsPlain(m_text[end]))
            ++end;
        const bool isPlain = m_text.substr(end, 1) == "\"";
        while (end < m_text.size() && m_text[end] != '"')
            end += m_text[end] == '\\' ? 2 : 1;
        if (end >= m_text.size())
            Fail();
        const std::string_view content = m_text.substr(0, end);
        m_text.remove_prefix(end + 1);
        if (isPlain)
            return std::string(content);
        const auto text = nlohmann::json::parse('"' + std::string(content) + '"', nullptr, false);
        if (!text.is_string())
            Fail();
        return text.get<std::string>();
    }

    Value ReadNumber()
    {
        const std::string_view digits = m_text.substr(0, m_text.find_first_not_of("+-.0123456789eE"));
        m_text.remove_prefix(digits.size());
        const char* end = digits.data() + digits.size();
        const auto parse = [&](auto& number) {
            const auto result = std::from_chars(digits.data(), end, number);
            return result.ec == std::errc() && result.ptr == end;
        };
        if (int64_t whole = 0; parse(whole))
            return whole;
        double fraction = 0;
        if (!parse(fraction))
            Fail();
        return fraction;
    }

    void SkipSpace() { m_text.remove_prefix(std::min(m_text.find_first_not_of(" \t\r\n"), m_text.size())); }
    bool Take(char character) { return TakeWord({&character, 1}); }
    bool TakeWord(std::string_view word)
    {
        const bool isThere = m_text.starts_with(word);
        m_text.remove_prefix(isThere ? word.size() : 0);
        return isThere;
    }
    void Expect(char character)
    {
        if (!Take(character))
            Fail();
    }
    [[noreturn]] void Fail() const
    {
        throw ValueUnreadable("a value can't be read"); // without the text, which may be secret
    }

    const bool m_allowsDeletion;
    std::string_view m_text; // the rest to be parsed
    int m_depth;             // of maps; the one that holds all fields doesn't count
};

} // namespace

std::string WriteValue(const Value& value)
{
    Writer writer(false);
    writer.Write(value);
    return writer.Take();
}

Value ReadValue(std::string_view text)
{
    return Reader(text, false).ReadWhole();
}

std::string WriteFields(const Document& fields)
{
    Writer writer(true);
    writer.WriteMap(fields);
    return writer.Take();
}

Document ReadFields(std::string_view text)
{
    Value value = Reader(text, true).ReadWhole();
    Document* fields = value.As<Document>();
    if (!fields)
        throw ValueUnreadable("a document must be a map of fields");
    return std::move(*fields);
}

} // namespace lantern
