/*
 * Turns UTF-8 text with markup into positioned glyphs. One shared Typesetter works in stages, each
 * leaving its result in members for the next: characters and style spans, shaped glyphs, lines as
 * ranges of glyph indices, and finally boxes on pixels. Measure runs all stages but the last, so
 * PositionGlyphs must directly follow it with the same style. Measuring is done in canvas units;
 * only positioning uses the pixel scale and the glyph atlas.
 */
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

// In units of the font size.
constexpr float LineHeight = 1.34f;
constexpr float MiddleToBaseline = 0.36f;
constexpr float HeavySpacing = 0.03f;

// The lines of a centred text are balanced if its last one is shorter than this share of the longest one.
constexpr float MinLastLineShare = 0.4f;

constexpr int MinFontSize = 10; // below it, texts can't be read
// Below this scale, long words are broken instead of shrinking the text further.
constexpr float MinScaleForWholeWords = 0.7f;

// Widths are sums of floats that are also scaled, so a text that exactly fills its width could
// otherwise count as too wide.
constexpr float RoundingTolerance = 0.01f;

// Glyphs up to this size in pixels are positioned to a quarter of a pixel, larger ones to a whole one.
constexpr float MaxSubpixelFontSize = 28;

struct ShapedGlyph
{
    uint32_t glyph;
    size_t character; // index of the first one that it shows
    FontFaces::FaceId face;
    Vec2 offset;
    float advance;
    float size;
    Colour colour;
};

// A range of glyph indices, so m_glyphs must not gain or lose elements once lines exist. The glyph
// of a line feed belongs to no line.
struct Line
{
    size_t begin; // glyphs
    size_t end;
    float width; // without spaces at its end
    float size;  // its largest font size
};

// Shapes a text into glyphs and breaks it into lines. Reuses its memory for the next text.
class Typesetter
{
public:
    void Measure(std::string_view text, const TextStyle& style, TextLayout& layout);
    void PositionGlyphs(const TextStyle& style, TextLayout& layout) const;

private:
    void Shape(const TextStyle& style);
    void ShapeRun(size_t begin, size_t end, FontFaces::FaceId face, const TextSpan& span);
    bool ShapeNumber(const TextStyle& style);
    void AddEllipsis(float width);
    float ShrinkToFit(const TextStyle& style);
    void ScaleGlyphs(float scale);
    bool BreakLines(float width);
    void BalanceLines(const TextStyle& style);
    void AddLine(size_t begin, size_t end);
    Vec2 MeasureLines(const TextStyle& style) const;
    void PositionLine(const Line& line, Vec2 pen, const TextStyle& style, bool outlines, TextLayout& layout) const;

    std::u32string m_characters;
    std::vector<TextSpan> m_spans;
    // By character: whether a line may begin there. Filled only for a style with a width, and
    // BreakLines reads it only then.
    std::vector<char> m_breaks;
    std::vector<ShapedGlyph> m_glyphs;
    std::vector<Line> m_lines;
    hb_buffer_t* m_buffer = hb_buffer_create();
};

void Typesetter::Measure(std::string_view text, const TextStyle& style, TextLayout& layout)
{
    ReadTags(text, style.size, style.parseTags, m_characters, m_spans);
    if (style.ellipsis) { // shaped by itself, since right-to-left letters would put it first
        m_spans.push_back({m_characters.size(), m_spans.back().size, m_spans.back().colour});
        m_characters += U'…';
    }
    m_glyphs.clear();
    if (!ShapeNumber(style))
        Shape(style);
    layout.fontSize = style.size;
    if (style.ellipsis) {
        // Erases glyphs, so it has to come before the lines get their indices. The width of 0
        // below turns wrapping off.
        AddEllipsis(style.width);
        BreakLines(0);
    } else {
        if (style.width > 0)
            FindLineBreaks(m_characters, m_breaks);
        layout.fontSize = ShrinkToFit(style);
        BalanceLines(style);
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

// Breaks lines, with the largest font size that fits. Half the font size is the same as twice the width, so the text is
// shaped only once.
float Typesetter::ShrinkToFit(const TextStyle& style)
{
    // For size 15 instead of 30, a width of 200 becomes 400 for the unscaled glyphs, and the
    // measured size is halved. If the height is limited, broken words count as not fitting until
    // the scale is down to 0.7, here size 21.
    const auto fits = [&](float size) {
        const float scale = size / style.size;
        const bool isWhole = BreakLines(style.width / scale);
        const Vec2 taken = MeasureLines(style) * scale;
        return (style.shrinkToFit.x <= 0 || taken.x <= style.shrinkToFit.x + RoundingTolerance) &&
               (style.shrinkToFit.y <= 0 ||
                (taken.y <= style.shrinkToFit.y + RoundingTolerance && (isWhole || scale <= MinScaleForWholeWords)));
    };
    // Even where the size can't be reduced, fits has to run first, because it also fills m_lines.
    if (fits(style.size) || style.size <= MinFontSize)
        return style.size;
    // A binary search counts the whole sizes that fit, from 11 to just below the style's size.
    // From 30, if 11 to 24 fit, that is 14 sizes and the result is 10 + 14 = 24. If none fits, the
    // result is 10 all the same.
    const auto larger = std::views::iota(MinFontSize + 1, static_cast<int>(std::ceil(style.size)));
    const auto size = static_cast<float>(MinFontSize + (std::ranges::partition_point(larger, fits) - larger.begin()));
    // The search may have ended on another size, so the lines are broken again for the chosen one.
    fits(size);
    ScaleGlyphs(size / style.size);
    return size;
}

// Sizes are rounded while widths keep their fractions: from 30 to 24, a tagged size of 36 becomes
// 29, from 28.8, and an advance of 12 becomes 9.6. Spans are scaled too, because AddLine takes the
// height of empty lines from them.
void Typesetter::ScaleGlyphs(float scale)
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

// Fast path for numbers, which need no kerning: the font's tables aren't searched.
bool Typesetter::ShapeNumber(const TextStyle& style)
{
    constexpr size_t maxLength = 16;
    if (m_characters.size() > maxLength || m_spans.size() > 1)
        return false;
    // The whole text is checked before a glyph is added, since Shape appends to the same list
    // after a refusal. "x10" and "+5%" pass; "12 kg" fails for its space, and "12kg" for two
    // letters in a row.
    const auto isPlain = [](char32_t character) { return character > ' ' && character < 0x7f; };
    const auto isLetter = [](char32_t character) { return (character | 0x20) >= 'a' && (character | 0x20) <= 'z'; };
    for (size_t i = 0; i < m_characters.size(); ++i)
        if (!isPlain(m_characters[i]) || (i > 0 && isLetter(m_characters[i]) && isLetter(m_characters[i - 1])))
            return false;
    for (size_t i = 0; i < m_characters.size(); ++i) {
        const FontFaces::AsciiGlyph& ascii = FontFaces::Get().FindAscii(static_cast<char>(m_characters[i]));
        ShapedGlyph& glyph = m_glyphs.emplace_back();
        glyph.glyph = ascii.glyph;
        glyph.character = i;
        glyph.face = ascii.face;
        glyph.advance = (ascii.advance + (style.heavy ? HeavySpacing : 0)) * style.size;
        glyph.size = style.size;
    }
    return true;
}

// Shapes the text in runs that share a span and a face. A run ends with its span even if the face
// goes on, because ShapeRun applies a single size and colour.
void Typesetter::Shape(const TextStyle& style)
{
    FontFaces& faces = FontFaces::Get();
    size_t begin = 0;
    std::optional<FontFaces::FaceId> face;
    for (size_t span = 0; span < m_spans.size(); ++span) {
        const size_t end = span + 1 < m_spans.size() ? m_spans[span + 1].begin : m_characters.size();
        for (size_t i = begin; i < end; ++i) {
            const auto next = faces.Find(m_characters[i] == '\n' ? U' ' : m_characters[i], face);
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
    // Glyphs without an advance, such as combining marks, get no extra spacing, so that they stay
    // on their letter.
    if (style.heavy)
        for (ShapedGlyph& glyph : m_glyphs)
            glyph.advance += glyph.advance > 0 ? HeavySpacing * glyph.size : 0;
}

void Typesetter::ShapeRun(size_t begin, size_t end, FontFaces::FaceId face, const TextSpan& span)
{
    const FontFaces::Face& font = FontFaces::Get().GetFace(face);
    if (begin == end || !font.hbFont)
        return;
    // Guessing only fills in properties that are unset, so without the reset the script and
    // direction of the previous run would stay.
    hb_buffer_reset(m_buffer);
    // HarfBuzz gets the whole text and the run as a part of it. Letters can then take their
    // neighbours outside the run into account, and the returned clusters are indices into
    // m_characters, not into the run.
    hb_buffer_add_utf32(m_buffer, reinterpret_cast<const uint32_t*>(m_characters.data()),
                        static_cast<int>(m_characters.size()), static_cast<unsigned>(begin),
                        static_cast<int>(end - begin));
    hb_buffer_guess_segment_properties(m_buffer);
    hb_shape(font.hbFont, m_buffer, nullptr, 0);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(m_buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(m_buffer, &count);
    const float scale = span.size / font.unitsPerSize;
    for (unsigned i = 0; i < count; ++i)
        m_glyphs.push_back(
            {.glyph = infos[i].codepoint,
             .character = infos[i].cluster,
             .face = face,
             .offset =
                 Vec2{static_cast<float>(positions[i].x_offset), static_cast<float>(positions[i].y_offset)} * scale,
             .advance = static_cast<float>(positions[i].x_advance) * scale,
             .size = span.size,
             .colour = span.colour});
}

// The last character is the ellipsis. It is removed if all others fit, or follows the last one that does.
void Typesetter::AddEllipsis(float width)
{
    const auto add = [](float pen, const ShapedGlyph& glyph) { return pen + glyph.advance; };
    const auto dots = std::ranges::find(m_glyphs, m_characters.size() - 1, &ShapedGlyph::character);
    float pen = std::accumulate(m_glyphs.begin(), dots, 0.0f, add);
    if (pen <= width) {
        m_glyphs.erase(dots, m_glyphs.end());
        return;
    }
    // The pen now includes the dots. With six letters of 20, dots of 15 and a width of 100 it goes
    // from 135 to 115 to 95, so four letters stay. Spaces before the dots are dropped too, and
    // glyphs of one character go together.
    pen = std::accumulate(dots, m_glyphs.end(), pen, add);
    auto end = dots;
    const auto isSameCluster = [&] { return end->character == std::prev(end)->character; };
    while (end != m_glyphs.begin() &&
           (pen > width || m_characters[std::prev(end)->character] == ' ' || isSameCluster()))
        pen -= (--end)->advance;
    m_glyphs.erase(end, dots);
}

// Makes lines about equally long, without adding lines or breaking words.
void Typesetter::BalanceLines(const TextStyle& style)
{
    const size_t count = m_lines.size();
    if (style.width <= 0 || style.align != TextAlign::Centre || count < 2)
        return;
    const float longest = std::ranges::max(m_lines, {}, &Line::width).width;
    if (m_lines.back().width >= longest * MinLastLineShare)
        return;
    // Bisects between half the longest width and all of it. Lines of 300 and 60 are first tried at
    // 225, then at 187.5 if that worked, or at 262.5 if it added a line or broke a word.
    float narrow = longest / 2;
    float wide = longest;
    for (int i = 0; i < 6; ++i) {
        const float width = (narrow + wide) / 2;
        if (BreakLines(width) && m_lines.size() == count)
            wide = width;
        else
            narrow = width;
    }
    // The last trial may have failed, so the lines are made again with the narrowest width known
    // to work.
    BreakLines(wide);
}

// False if a word was too long for its line and had to be broken.
bool Typesetter::BreakLines(float width)
{
    bool isWhole = true;
    m_lines.clear();
    size_t begin = 0;
    size_t lastBreak = 0;
    size_t cluster = 0; // start of the current one: glyphs of one character and its marks stay together
    float pen = 0;
    for (size_t i = 0; i < m_glyphs.size(); ++i) {
        const ShapedGlyph& glyph = m_glyphs[i];
        if (m_characters[glyph.character] == '\n') {
            AddLine(begin, i);
            begin = lastBreak = cluster = i + 1;
            pen = 0;
            continue;
        }
        if (i > begin && glyph.character != m_glyphs[cluster].character)
            cluster = i;
        if (width > 0 && i == cluster && m_breaks[glyph.character])
            lastBreak = i;
        pen += glyph.advance;
        // Spaces may hang over the end of a line. A first cluster that is too wide stays where it
        // is, otherwise the loop would never advance.
        const bool isOver = width > 0 && pen > width + RoundingTolerance && m_characters[glyph.character] != ' ';
        if (!isOver || cluster == begin)
            continue;
        // Goes back to the last possible break, or else cuts the word before this cluster. With
        // glyphs of 10 and a width of 45, "aaa bbb" reaches 50 at glyph 4: the first line gets
        // glyphs 0 to 3, is 30 wide without its space, and the loop resumes at glyph 4.
        isWhole &= lastBreak > begin;
        const size_t next = lastBreak > begin ? lastBreak : cluster;
        AddLine(begin, next);
        begin = lastBreak = cluster = next;
        pen = 0;
        i = next - 1;
    }
    AddLine(begin, m_glyphs.size());
    return isWhole;
}

void Typesetter::AddLine(size_t begin, size_t end)
{
    Line line{begin, end, 0, 0};
    float pen = 0;
    for (size_t i = begin; i < end; ++i) {
        pen += m_glyphs[i].advance;
        if (m_characters[m_glyphs[i].character] != ' ')
            line.width = pen;
        line.size = std::max(line.size, m_glyphs[i].size);
    }
    if (line.size == 0)
        line.size = m_spans.front().size;
    m_lines.push_back(line);
}

void Typesetter::PositionGlyphs(const TextStyle& style, TextLayout& layout) const
{
    layout.glyphs.clear();
    // Stored before the lookups, so that a change of generation during them makes the layout
    // outdated. Without a renderer, the measured size remains and only the glyphs are left out.
    layout.generation = GlyphAtlas::Get().GetGeneration();
    if (!Window::GetRenderer())
        return;
    const float alignment = style.align == TextAlign::Left ? 0 : style.align == TextAlign::Centre ? 0.5f : 1;
    layout.glyphs.reserve(m_glyphs.size() * (style.outline > 0 ? 2 : 1));
    for (const bool outlines : {true, false}) {
        if (outlines && style.outline <= 0)
            continue;
        float top = 0;
        for (const Line& line : m_lines) {
            // The top is at 0 and y points upwards. At size 30 with normal spacing, the height is
            // 40.2 and the first baseline is at -20.1 - 10.8 = -30.9.
            const float height = line.size * LineHeight * style.lineSpacing;
            const float baseline = top - height / 2 - line.size * MiddleToBaseline;
            PositionLine(line, {(layout.size.x - line.width) * alignment, baseline}, style, outlines, layout);
            top -= height;
        }
    }
}

void Typesetter::PositionLine(const Line& line, Vec2 pen, const TextStyle& style, bool outlines,
                              TextLayout& layout) const
{
    GlyphAtlas& atlas = GlyphAtlas::Get();
    const float scale = atlas.GetScale();
    for (size_t i = line.begin; i < line.end; ++i) {
        const ShapedGlyph& glyph = m_glyphs[i];
        const GlyphLook look{glyph.size * scale, outlines ? style.outline * scale : 0, style.heavy};
        // A small glyph at 10.3 moves to 10.25, which is pixel 10 and quarter 1; one at 10.9 moves
        // to pixel 11 and quarter 0. Larger glyphs always have quarter 0.
        const float steps = look.size <= MaxSubpixelFontSize ? 4 : 1;
        const Vec2 position = (pen + glyph.offset) * scale;
        const float x = std::round(position.x * steps) / steps;
        const Vec2 pixel{std::floor(x), std::round(position.y)};
        const AtlasGlyph& atlasGlyph = atlas.Find(look, glyph.face, glyph.glyph, static_cast<int>((x - pixel.x) * 4));
        // Comes before the check, since a glyph without a texture still takes up its space.
        pen.x += glyph.advance;
        if (!atlasGlyph.texture)
            continue;
        TextLayout::Glyph& positioned = layout.glyphs.emplace_back(); // filled in place, which is much faster
        positioned.texture = atlasGlyph.texture;
        positioned.box = {(pixel + atlasGlyph.bearing - Vec2{0, atlasGlyph.size.y}) * (1 / scale),
                          atlasGlyph.size * (1 / scale)};
        positioned.uv = atlasGlyph.uv;
        positioned.colour =
            outlines ? style.outlineColour.WithAlpha(style.outlineColour.a * glyph.colour.a) : glyph.colour;
        positioned.keepsColour = outlines || glyph.colour != Colour();
    }
}

Typesetter& GetTypesetter()
{
    // The buffers are reused from text to text, so calls must not overlap, not even from different
    // threads.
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
    GetTypesetter().PositionGlyphs(style, layout);
}

// Leaves out the positioning, so the result has no glyphs and the glyph atlas isn't asked for any.
Vec2 MeasureText(std::string_view text, const TextStyle& style)
{
    TextLayout layout;
    GetTypesetter().Measure(text, style, layout);
    return layout.size;
}

} // namespace lantern
