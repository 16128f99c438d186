#include "engine/documents/DocumentText.h"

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

class Writer
{
public:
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
        else
            throw StoreError("a mark for deletion can't be stored");
    }

    std::string Take() { return std::move(m_text); }

private:
    void WriteMap(const Document& map)
    {
        char separator = '{';
        for (const auto& [name, value] : map) {
            m_text += std::exchange(separator, ',');
            WriteText(name);
            m_text += ':';
            Write(value);
        }
        m_text += map.IsEmpty() ? "{}" : "}";
    }

    void WriteText(std::string_view content)
    {
        const auto isPlain = [](unsigned char letter) {
            return letter >= ' ' && letter < 0x7f && letter != '"' && letter != '\\';
        };
        if (std::all_of(content.begin(), content.end(), isPlain)) {
            m_text += '"';
            m_text += content;
            m_text += '"';
        } else { // broken letters are replaced: a document must stay readable whatever a player typed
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
            throw StoreError("a number that isn't finite can't be stored");
        if (WriteNumber(number).find_first_of(".e") == std::string_view::npos)
            m_text += ".0";
    }

    std::string m_text;
};

// Puts what the parser finds where it belongs.
class Builder : public nlohmann::json_sax<nlohmann::json>
{
public:
    bool boolean(bool flag) override { return Add(flag); }
    bool number_integer(int64_t number) override { return Add(number); }
    bool number_unsigned(uint64_t number) override { return Add(number); }
    bool number_float(double number, const std::string&) override { return Add(number); }
    bool string(std::string& text) override { return Add(std::move(text)); }
    bool start_object(size_t) override
    {
        m_maps.push_back(&m_maps.back()->Map(m_name));
        return true;
    }
    bool key(std::string& name) override
    {
        m_name.swap(name);
        return true;
    }
    bool end_object() override
    {
        m_maps.pop_back();
        return true;
    }
    bool null() override { return false; }
    bool binary(nlohmann::json::binary_t&) override { return false; }
    bool start_array(size_t) override { return false; }
    bool end_array() override { return false; }
    bool parse_error(size_t, const std::string&, const nlohmann::json::exception&) override { return false; }

    Value Take() { return std::move(*m_root.Find("")); }

private:
    bool Add(Value value)
    {
        m_maps.back()->Set(m_name, std::move(value));
        return true;
    }

    Document m_root; // holds the value without a name
    std::string m_name;
    std::vector<Document*> m_maps{&m_root};
};

} // namespace

std::string WriteValue(const Value& value)
{
    Writer writer;
    writer.Write(value);
    return writer.Take();
}

Value ReadValue(std::string_view text)
{
    Builder builder;
    if (!nlohmann::json::sax_parse(text, &builder))
        throw StoreError("a stored value can't be read: " + std::string(text.substr(0, 40)));
    return builder.Take();
}

} // namespace lantern
