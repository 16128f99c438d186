/*
 * Splits marked-up UTF-8 text into plain characters and spans of one size and colour. ReadTags
 * goes through the text once, while OpenTags keeps a stack of colours and one of sizes, whose last
 * entries are the current style. A known tag changes the style and leaves no character; everything
 * else is decoded and copied.
 */
#include "engine/draw/TextTags.h"

#include <array>
#include <charconv>
#include <optional>
#include <utf8proc.h>

namespace lantern {

namespace {

struct NamedColour
{
    std::string_view name;
    uint32_t value;
};

// Bright enough to be read on dark panels.
constexpr std::array Colours{NamedColour{"white", 0xffffff},  NamedColour{"black", 0x000000},
                             NamedColour{"grey", 0x9a96b8},   NamedColour{"red", 0xff6a5a},
                             NamedColour{"orange", 0xff9a3d}, NamedColour{"yellow", 0xffe14d},
                             NamedColour{"green", 0x6fdc7a},  NamedColour{"cyan", 0x4fe3f0},
                             NamedColour{"blue", 0x58b4ff},   NamedColour{"purple", 0xc77bff}};

Colour FromBytes(uint32_t value, uint32_t alpha)
{
    const auto toFloat = [](uint32_t byte) { return static_cast<float>(byte & 255) / 255; };
    return {toFloat(value >> 16), toFloat(value >> 8), toFloat(value), toFloat(alpha)};
}

std::optional<Colour> ReadColour(std::string_view word)
{
    for (const NamedColour& colour : Colours)
        if (word == colour.name)
            return FromBytes(colour.value, 255);
    if (word.empty() || word[0] != '#' || (word.size() != 7 && word.size() != 9))
        return std::nullopt;
    uint32_t value = 0;
    const char* end = word.data() + word.size();
    if (std::from_chars(word.data() + 1, end, value, 16).ptr != end)
        return std::nullopt;
    // Eight digits end with the alpha: #ff800080 gives the colour ff8000 and an alpha of 128 /
    // 255. The whole value can be passed as alpha, because FromBytes uses only its lowest byte.
    return word.size() == 7 ? FromBytes(value, 255) : FromBytes(value >> 8, value);
}

std::optional<float> ReadSize(std::string_view word)
{
    int size = 0;
    const char* end = word.data() + word.size();
    // "36px" is refused because reading stops before its end. A number too large for an int leaves
    // the size at 0, and so is refused as well.
    if (std::from_chars(word.data(), end, size).ptr != end || size <= 0 || size > 500)
        return std::nullopt;
    return static_cast<float>(size);
}

// The open tags of a text.
struct OpenTags
{
    std::vector<Colour> colours{Colour()};
    std::vector<float> sizes;

    // False for an unknown tag.
    bool Apply(std::string_view tag)
    {
        const auto close = [](auto& values) {
            // The first entry is the style of the text itself and stays, so a surplus end tag
            // changes nothing.
            if (values.size() > 1)
                values.pop_back();
            return true;
        };
        if (tag == "/color")
            return close(colours);
        if (tag == "/size")
            return close(sizes);
        if (tag.starts_with("color=")) {
            const auto colour = ReadColour(tag.substr(6));
            // An unreadable value repeats the current one, so that its end tag has an entry of its
            // own to remove.
            colours.push_back(colour.value_or(colours.back()));
            return true;
        }
        if (tag.starts_with("size=")) {
            const auto size = ReadSize(tag.substr(5));
            sizes.push_back(size.value_or(sizes.back()));
            return true;
        }
        return tag == "b" || tag == "/b" || tag == "i" || tag == "/i";
    }
};

} // namespace

void ReadTags(std::string_view text, float size, bool parseTags, std::u32string& characters,
              std::vector<TextSpan>& spans)
{
    characters.clear();
    spans.assign(1, {0, size, {}});
    std::optional<OpenTags> open;
    for (size_t i = 0; i < text.size();) {
        if (parseTags && text[i] == '<') {
            const size_t end = text.find('>', i);
            if (!open)
                open.emplace(OpenTags{.sizes = {size}});
            if (end != std::string_view::npos && open->Apply(text.substr(i + 1, end - i - 1))) {
                // Tags with no text between them share a span: a colour and a size tag after "ab"
                // add one span at 2, not two.
                if (spans.back().begin < characters.size())
                    spans.push_back({});
                spans.back() = {characters.size(), open->sizes.back(), open->colours.back()};
                i = end + 1;
                continue;
            }
        }
        // A '<' that opens no known tag also gets here. It is copied alone, and the search for
        // tags goes on right behind it. An invalid byte becomes U+FFFD and is skipped by itself,
        // so the loop always advances.
        utf8proc_int32_t character = 0;
        const auto* bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data() + i);
        const auto length = utf8proc_iterate(bytes, static_cast<utf8proc_ssize_t>(text.size() - i), &character);
        characters.push_back(length > 0 ? static_cast<char32_t>(character) : U'\uFFFD');
        i += length > 0 ? static_cast<size_t>(length) : 1;
    }
}

} // namespace lantern
