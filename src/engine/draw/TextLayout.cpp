#include "engine/draw/TextLayout.h"

#include "engine/draw/FontFaces.h"
#include "engine/draw/GlyphAtlas.h"
#include "engine/draw/LineBreaks.h"
#include "engine/draw/TextTags.h"
#include "engine/draw/Window.h"

#include <algorithm>
#include <cmath>
#include <hb.h>
#include <numeric>
#include <ranges>
#include <string>

namespace lantern {

namespace {

// In parts of the size of the letters.
constexpr float LineHeight = 1.34f;
constexpr float MiddleToBaseline = 0.36f;
constexpr float HeavySpacing = 0.03f;

// A last line that is shorter than this part of the longest one looks forgotten in a text that is centred.
constexpr float MinLastLineShare = 0.4f;

constexpr int MinFontSize = 10; // that can still be read
// Words stay whole, unless the letters would get much smaller than their neighbours' for it.
constexpr float MinScaleForWholeWords = 0.7f;

// What sums of rounded lengths may be off by.
constexpr float Slack = 0.01f;

// Letters up to this many pixels are placed to a quarter of a pixel, larger ones to a whole one.
constexpr float MaxSubpixelFontSize = 28;

struct ShapedGlyph
{
    uint32_t glyph;
    size_t letter; // the first one that it stands for
    FontFaces::FaceId face;
    Vec2 offset;
    float advance;
    float size;
    Colour colour;
};

struct Line
{
    size_t begin; // glyphs
    size_t end;
    float width; // without spaces at its end
    float size;  // of its largest letters
};

// Works on one text at a time and keeps its memory for the next.
class Typesetter
{
public:
    void Measure(std::string_view text, const TextStyle& style, TextLayout& layout);
    void Place(const TextStyle& style, TextLayout& layout) const;

private:
    void Shape(const TextStyle& style);
    void ShapeRun(size_t begin, size_t end, FontFaces::FaceId face, const TextSpan& span);
    bool ShapeNumber(const TextStyle& style);
    void CutLine(float width);
    float Fit(const TextStyle& style);
    void Resize(float scale);
    bool BreakLines(float width);
    void EvenLines(const TextStyle& style);
    void AddLine(size_t begin, size_t end);
    Vec2 MeasureLines(const TextStyle& style) const;
    void PlaceLine(const Line& line, Vec2 pen, const TextStyle& style, bool edges, TextLayout& layout) const;

    std::u32string m_letters;
    std::vector<TextSpan> m_spans;
    std::vector<char> m_breaks;
    std::vector<ShapedGlyph> m_glyphs;
    std::vector<Line> m_lines;
    hb_buffer_t* m_buffer = hb_buffer_create();
};

void Typesetter::Measure(std::string_view text, const TextStyle& style, TextLayout& layout)
{
    ReadTags(text, style.size, style.tags, m_letters, m_spans);
    if (style.ellipsis)
        m_letters += U'…';
    m_glyphs.clear();
    if (!ShapeNumber(style))
        Shape(style);
    layout.fontSize = style.size;
    if (style.ellipsis) {
        CutLine(style.width);
        BreakLines(0);
    } else {
        if (style.width > 0)
            FindLineBreaks(m_letters, m_breaks);
        layout.fontSize = Fit(style);
        EvenLines(style);
    }
    layout.lineCount = static_cast<int>(m_lines.size());
    layout.size = MeasureLines(style);
}

Vec2 Typesetter::MeasureLines(const TextStyle& style) const
{
    Vec2 size;
    for (const Line& line : m_lines) {
        size.x = std::max(size.x, line.width);
        size.y += line.size * LineHeight * style.lineSpacing;
    }
    return size;
}

// Finds the lines, and the largest letters with which they fit into the room. Letters of half the size in a line are as
// good as a line of twice the length, so nothing is shaped anew on the way.
float Typesetter::Fit(const TextStyle& style)
{
    const auto fits = [&](float size) {
        const float scale = size / style.size;
        const bool isWhole = BreakLines(style.width / scale);
        const Vec2 taken = MeasureLines(style) * scale;
        return (style.shrinkToFit.x <= 0 || taken.x <= style.shrinkToFit.x + Slack) &&
               (style.shrinkToFit.y <= 0 ||
                (taken.y <= style.shrinkToFit.y + Slack && (isWhole || scale <= MinScaleForWholeWords)));
    };
    if (fits(style.size) || style.size <= MinFontSize)
        return style.size;
    const auto larger = std::views::iota(MinFontSize + 1, static_cast<int>(std::ceil(style.size)));
    const auto size = static_cast<float>(MinFontSize + (std::ranges::partition_point(larger, fits) - larger.begin()));
    fits(size);
    Resize(size / style.size);
    return size;
}

void Typesetter::Resize(float scale)
{
    for (TextSpan& span : m_spans)
        span.size = std::round(span.size * scale);
    for (ShapedGlyph& glyph : m_glyphs) {
        glyph.size = std::round(glyph.size * scale);
        glyph.advance *= scale;
        glyph.offset = glyph.offset * scale;
    }
    for (Line& line : m_lines) {
        line.size = std::round(line.size * scale);
        line.width *= scale;
    }
}

// Digits and what stands between them need no kerning, so the numbers that float over a battle get by without a search
// through the tables of the font.
bool Typesetter::ShapeNumber(const TextStyle& style)
{
    constexpr size_t longest = 16;
    if (m_letters.size() > longest || m_spans.size() > 1)
        return false;
    const auto isPlain = [](char32_t letter) { return letter > ' ' && letter < 0x7f; };
    const auto isLetter = [](char32_t letter) { return (letter | 0x20) >= 'a' && (letter | 0x20) <= 'z'; };
    for (size_t i = 0; i < m_letters.size(); ++i)
        if (!isPlain(m_letters[i]) || (i > 0 && isLetter(m_letters[i]) && isLetter(m_letters[i - 1])))
            return false;
    for (size_t i = 0; i < m_letters.size(); ++i) {
        const FontFaces::AsciiGlyph& ascii = FontFaces::Get().FindAscii(static_cast<char>(m_letters[i]));
        ShapedGlyph& glyph = m_glyphs.emplace_back();
        glyph.glyph = ascii.glyph;
        glyph.letter = i;
        glyph.face = ascii.face;
        glyph.advance = (ascii.advance + (style.heavy ? HeavySpacing : 0)) * style.size;
        glyph.size = style.size;
    }
    return true;
}

void Typesetter::Shape(const TextStyle& style)
{
    FontFaces& faces = FontFaces::Get();
    size_t begin = 0;
    std::optional<FontFaces::FaceId> face;
    for (size_t span = 0; span < m_spans.size(); ++span) {
        const size_t end = span + 1 < m_spans.size() ? m_spans[span + 1].begin : m_letters.size();
        for (size_t i = begin; i < end; ++i) {
            const auto next = faces.Find(m_letters[i] == '\n' ? U' ' : m_letters[i], face);
            if (next == face)
                continue;
            if (face)
                ShapeRun(begin, i, *face, m_spans[span]);
            begin = i;
            face = next;
        }
        if (face)
            ShapeRun(begin, end, *face, m_spans[span]);
        begin = end;
    }
    if (style.heavy)
        for (ShapedGlyph& glyph : m_glyphs)
            glyph.advance += glyph.advance > 0 ? HeavySpacing * glyph.size : 0;
}

void Typesetter::ShapeRun(size_t begin, size_t end, FontFaces::FaceId face, const TextSpan& span)
{
    const FontFaces::Face& font = FontFaces::Get().GetFace(face);
    if (begin == end || !font.hbFont)
        return;
    hb_buffer_reset(m_buffer);
    hb_buffer_add_utf32(m_buffer, reinterpret_cast<const uint32_t*>(m_letters.data()),
                        static_cast<int>(m_letters.size()), static_cast<unsigned>(begin),
                        static_cast<int>(end - begin));
    hb_buffer_guess_segment_properties(m_buffer);
    hb_shape(font.hbFont, m_buffer, nullptr, 0);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(m_buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(m_buffer, &count);
    const float scale = span.size / font.unitsPerSize;
    for (unsigned i = 0; i < count; ++i)
        m_glyphs.push_back(
            {.glyph = infos[i].codepoint,
             .letter = infos[i].cluster,
             .face = face,
             .offset = Vec2{static_cast<float>(places[i].x_offset), static_cast<float>(places[i].y_offset)} * scale,
             .advance = static_cast<float>(places[i].x_advance) * scale,
             .size = span.size,
             .colour = span.colour});
}

// The last letter are the dots. They go when all the others fit, and otherwise follow the last one that does.
void Typesetter::CutLine(float width)
{
    const auto add = [](float pen, const ShapedGlyph& glyph) { return pen + glyph.advance; };
    const auto dots = std::ranges::find(m_glyphs, m_letters.size() - 1, &ShapedGlyph::letter);
    float pen = std::accumulate(m_glyphs.begin(), dots, 0.0f, add);
    if (pen <= width) {
        m_glyphs.erase(dots, m_glyphs.end());
        return;
    }
    pen = std::accumulate(dots, m_glyphs.end(), pen, add);
    auto end = dots;
    const auto isPart = [&] { return end->letter == std::prev(end)->letter; }; // of a letter with marks
    while (end != m_glyphs.begin() && (pen > width || m_letters[std::prev(end)->letter] == ' ' || isPart()))
        pen -= (--end)->advance;
    m_glyphs.erase(end, dots);
}

// Lines of about the same length, no more of them than before, and words that stay whole.
void Typesetter::EvenLines(const TextStyle& style)
{
    const size_t count = m_lines.size();
    if (style.width <= 0 || style.align != TextAlign::Centre || count < 2)
        return;
    const float longest = std::ranges::max(m_lines, {}, &Line::width).width;
    if (m_lines.back().width >= longest * MinLastLineShare)
        return;
    float narrow = longest / 2;
    float wide = longest;
    for (int i = 0; i < 6; ++i) {
        const float width = (narrow + wide) / 2;
        if (BreakLines(width) && m_lines.size() == count)
            wide = width;
        else
            narrow = width;
    }
    BreakLines(wide);
}

// False when a word was too long for its line and had to be cut.
bool Typesetter::BreakLines(float width)
{
    bool whole = true;
    m_lines.clear();
    size_t begin = 0;
    size_t lastBreak = 0;
    size_t cluster = 0; // the glyphs of one letter and its marks stay together
    float pen = 0;
    for (size_t i = 0; i < m_glyphs.size(); ++i) {
        const ShapedGlyph& glyph = m_glyphs[i];
        if (m_letters[glyph.letter] == '\n') {
            AddLine(begin, i);
            begin = lastBreak = cluster = i + 1;
            pen = 0;
            continue;
        }
        if (i > begin && glyph.letter != m_glyphs[cluster].letter)
            cluster = i;
        if (width > 0 && i == cluster && m_breaks[glyph.letter])
            lastBreak = i;
        pen += glyph.advance;
        const bool isOver = width > 0 && pen > width + Slack && m_letters[glyph.letter] != ' ';
        if (!isOver || cluster == begin)
            continue;
        whole &= lastBreak > begin;
        const size_t next = lastBreak > begin ? lastBreak : cluster;
        AddLine(begin, next);
        begin = lastBreak = cluster = next;
        pen = 0;
        i = next - 1;
    }
    AddLine(begin, m_glyphs.size());
    return whole;
}

void Typesetter::AddLine(size_t begin, size_t end)
{
    Line line{begin, end, 0, 0};
    float pen = 0;
    for (size_t i = begin; i < end; ++i) {
        pen += m_glyphs[i].advance;
        if (m_letters[m_glyphs[i].letter] != ' ')
            line.width = pen;
        line.size = std::max(line.size, m_glyphs[i].size);
    }
    if (line.size == 0)
        line.size = m_spans.front().size;
    m_lines.push_back(line);
}

void Typesetter::Place(const TextStyle& style, TextLayout& layout) const
{
    layout.glyphs.clear();
    layout.generation = GlyphAtlas::Get().GetGeneration();
    if (!Window::GetRenderer())
        return;
    const float shift = style.align == TextAlign::Left ? 0 : style.align == TextAlign::Centre ? 0.5f : 1;
    layout.glyphs.reserve(m_glyphs.size() * (style.outline > 0 ? 2 : 1));
    for (const bool edges : {true, false}) {
        if (edges && style.outline <= 0)
            continue;
        float top = 0;
        for (const Line& line : m_lines) {
            const float height = line.size * LineHeight * style.lineSpacing;
            const float baseline = top - height / 2 - line.size * MiddleToBaseline;
            PlaceLine(line, {(layout.size.x - line.width) * shift, baseline}, style, edges, layout);
            top -= height;
        }
    }
}

void Typesetter::PlaceLine(const Line& line, Vec2 pen, const TextStyle& style, bool edges, TextLayout& layout) const
{
    GlyphAtlas& atlas = GlyphAtlas::Get();
    const float scale = atlas.GetScale();
    for (size_t i = line.begin; i < line.end; ++i) {
        const ShapedGlyph& glyph = m_glyphs[i];
        const GlyphLook look{glyph.size * scale, edges ? style.outline * scale : 0, style.heavy};
        const float steps = look.size <= MaxSubpixelFontSize ? 4 : 1;
        const Vec2 place = (pen + glyph.offset) * scale;
        const float across = std::round(place.x * steps) / steps;
        const Vec2 whole{std::floor(across), std::round(place.y)};
        const AtlasGlyph& atlasGlyph =
            atlas.Find(look, glyph.face, glyph.glyph, static_cast<int>((across - whole.x) * 4));
        pen.x += glyph.advance;
        if (!atlasGlyph.texture)
            continue;
        TextLayout::Glyph& placed = layout.glyphs.emplace_back(); // filled where it stands, which is much faster
        placed.texture = atlasGlyph.texture;
        placed.place = {(whole + atlasGlyph.bearing - Vec2{0, atlasGlyph.size.y}) * (1 / scale),
                        atlasGlyph.size * (1 / scale)};
        placed.uv = atlasGlyph.uv;
        placed.colour = edges ? style.outlineColour.WithAlpha(style.outlineColour.a * glyph.colour.a) : glyph.colour;
        placed.keepsColour = edges || glyph.colour != Colour();
    }
}

Typesetter& GetTypesetter()
{
    static Typesetter typesetter;
    return typesetter;
}

} // namespace

bool TextLayout::IsCurrent() const
{
    return generation == GlyphAtlas::Get().GetGeneration();
}

TextLayout LayoutText(std::string_view text, const TextStyle& style)
{
    TextLayout layout;
    LayoutText(text, style, layout);
    return layout;
}

void LayoutText(std::string_view text, const TextStyle& style, TextLayout& layout)
{
    GetTypesetter().Measure(text, style, layout);
    GetTypesetter().Place(style, layout);
}

Vec2 MeasureText(std::string_view text, const TextStyle& style)
{
    TextLayout layout;
    GetTypesetter().Measure(text, style, layout);
    return layout.size;
}

} // namespace lantern
