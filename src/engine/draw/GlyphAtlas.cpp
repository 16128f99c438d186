#include "engine/draw/GlyphAtlas.h"

#include "engine/draw/Window.h"

#include <algorithm>
#include <ft2build.h>

#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

namespace lantern {

namespace {

constexpr int PageSide = 2048;
constexpr size_t MaxPages = 3;
constexpr int WhiteSide =
    3;                    // of a square in the corner, for plain boxes; its middle is untouched by what stands beside
constexpr int Border = 1; // empty, so that letters end softly wherever they are drawn
constexpr float HeavyStroke = 0.045f; // added to the strokes of heavy letters, in parts of their size

long ToFixed(float pixels)
{
    return std::lround(pixels * 64);
}

// The letter's outline as a bitmap; none for a blank.
FT_BitmapGlyph Render(const GlyphLook& look, FT_Face face, uint32_t glyph, int shift)
{
    FT_Set_Char_Size(face, 0, ToFixed(look.size), 72, 72);
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 ||
        face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return nullptr;
    FT_Outline& outline = face->glyph->outline;
    if (look.heavy) {
        const long stroke = ToFixed(look.size * HeavyStroke);
        FT_Outline_Embolden(&outline, stroke);
        FT_Outline_Translate(&outline, 0, -stroke / 2);
    }
    FT_Outline_Translate(&outline, shift * 16, 0);
    FT_Glyph picture = nullptr;
    if (FT_Get_Glyph(face->glyph, &picture) != 0)
        return nullptr;
    if (look.outlineWidth > 0) {
        FT_Stroker stroker = nullptr;
        FT_Stroker_New(face->glyph->library, &stroker);
        FT_Stroker_Set(stroker, ToFixed(look.outlineWidth), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&picture, stroker, false, true);
        FT_Stroker_Done(stroker);
    }
    if (FT_Glyph_To_Bitmap(&picture, FT_RENDER_MODE_NORMAL, nullptr, true) != 0) {
        FT_Done_Glyph(picture);
        return nullptr;
    }
    return reinterpret_cast<FT_BitmapGlyph>(picture);
}

} // namespace

GlyphAtlas& GlyphAtlas::Get()
{
    static GlyphAtlas atlas;
    return atlas;
}

void GlyphAtlas::BeginFrame(float scale)
{
    const bool isSame = m_scale == scale && m_window == Window::GetRendererGeneration();
    if (isSame && m_current < MaxPages)
        return;
    m_scale = scale;
    m_window = Window::GetRendererGeneration();
    Clear();
}

// Pages stay where they are, though empty: a layout that is out of date may still be drawn once.
void GlyphAtlas::Clear()
{
    ++m_generation;
    m_tables.clear();
    for (Page& page : m_pages) {
        page.texture->Close();
        page.x = page.y = page.rowHeight = 0;
    }
    m_current = 0;
}

const AtlasGlyph& GlyphAtlas::Find(const GlyphLook& look, FontFaces::FaceId face, uint32_t glyph, int shift)
{
    const uint64_t key = static_cast<uint64_t>(face) << 40 | static_cast<uint64_t>(shift) << 32 | glyph;
    const auto [place, isNew] = FindTable(look).glyphs.try_emplace(key);
    if (isNew)
        place->second = Draw(look, face, glyph, shift);
    return place->second;
}

GlyphAtlas::Table& GlyphAtlas::FindTable(const GlyphLook& look)
{
    auto found = std::ranges::find(m_tables, look, [](const auto& table) { return table->look; });
    if (found == m_tables.end())
        found = m_tables.insert(found, std::make_unique<Table>(Table{.look = look}));
    std::rotate(m_tables.begin(), found, found + 1);
    return *m_tables.front();
}

AtlasGlyph GlyphAtlas::Draw(const GlyphLook& look, FontFaces::FaceId face, uint32_t glyph, int shift)
{
    FT_Face outlines = FontFaces::Get().GetFace(face).ftFace;
    FT_BitmapGlyph rendered = outlines ? Render(look, outlines, glyph, shift) : nullptr;
    if (!rendered)
        return {};
    const FT_Bitmap& bitmap = rendered->bitmap;
    const auto width = static_cast<int>(bitmap.width);
    const auto height = static_cast<int>(bitmap.rows);
    AtlasGlyph placed;
    if (width > 0 && height > 0) {
        Bitmap pixels(width + 2 * Border, height + 2 * Border);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                pixels.At(x + Border, y + Border) = bitmap.buffer[y * bitmap.pitch + x] * 0x01010101u;
        placed = Place(pixels);
        placed.bearing = {static_cast<float>(rendered->left - Border), static_cast<float>(rendered->top + Border)};
    }
    FT_Done_Glyph(&rendered->root);
    return placed;
}

AtlasGlyph GlyphAtlas::Place(const Bitmap& pixels)
{
    if (pixels.width > PageSide || pixels.height > PageSide)
        return {};
    for (;; ++m_current) {
        if (m_current == m_pages.size())
            m_pages.push_back({.texture = std::make_unique<Texture>(PageSide, PageSide)});
        Page& page = m_pages[m_current];
        if (page.y == 0 && page.x == 0) {
            page.texture->Reset();
            page.texture->Update(0, 0, Bitmap(WhiteSide, WhiteSide, 0xffffffff));
            page.texture->SetWhiteTexel(Vec2{WhiteSide, WhiteSide} * (0.5f / PageSide));
            page.x = page.rowHeight = WhiteSide;
        }
        if (page.x + pixels.width > PageSide) {
            page.y += page.rowHeight;
            page.x = page.rowHeight = 0;
        }
        if (page.y + pixels.height > PageSide)
            continue;
        page.texture->Update(page.x, page.y, pixels);
        constexpr float unit = 1.0f / PageSide;
        const Vec2 place{static_cast<float>(page.x), static_cast<float>(page.y)};
        const Vec2 size{static_cast<float>(pixels.width), static_cast<float>(pixels.height)};
        page.x += pixels.width;
        page.rowHeight = std::max(page.rowHeight, pixels.height);
        return {.texture = page.texture.get(), .size = size, .uv = {place * unit, size * unit}};
    }
}

} // namespace lantern
