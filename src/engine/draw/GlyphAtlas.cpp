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

constexpr int PageSize = 2048;
constexpr size_t MaxPages = 3;
constexpr int WhiteSize = 3; // of the white square for plain boxes; only its middle is used, because of filtering
constexpr int Border = 1;    // empty pixels around each glyph, for filtering
constexpr float HeavyStroke = 0.045f; // added to the strokes of heavy glyphs, as a share of the font size

long ToFixed(float pixels)
{
    return std::lround(pixels * 64);
}

// Null for a space.
FT_BitmapGlyph RenderOutline(const GlyphLook& look, FT_Face face, uint32_t glyph, int subpixel)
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
    FT_Outline_Translate(&outline, subpixel * 16, 0);
    FT_Glyph rendered = nullptr;
    if (FT_Get_Glyph(face->glyph, &rendered) != 0)
        return nullptr;
    if (look.outlineWidth > 0) {
        FT_Stroker stroker = nullptr;
        FT_Stroker_New(face->glyph->library, &stroker);
        FT_Stroker_Set(stroker, ToFixed(look.outlineWidth), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&rendered, stroker, false, true);
        FT_Stroker_Done(stroker);
    }
    if (FT_Glyph_To_Bitmap(&rendered, FT_RENDER_MODE_NORMAL, nullptr, true) != 0) {
        FT_Done_Glyph(rendered);
        return nullptr;
    }
    return reinterpret_cast<FT_BitmapGlyph>(rendered);
}

} // namespace

GlyphAtlas& GlyphAtlas::Get()
{
    static GlyphAtlas atlas;
    return atlas;
}

void GlyphAtlas::BeginFrame(float scale)
{
    const bool isSame = m_scale == scale && m_rendererGeneration == Window::GetRendererGeneration();
    if (isSame && m_currentPage < MaxPages)
        return;
    m_scale = scale;
    m_rendererGeneration = Window::GetRendererGeneration();
    Clear();
}

// Pages keep their address, because an outdated layout may still be drawn once.
void GlyphAtlas::Clear()
{
    ++m_generation;
    m_tables.clear();
    for (Page& page : m_pages) {
        page.texture->Close();
        page.x = page.y = page.rowHeight = 0;
    }
    m_currentPage = 0;
}

const AtlasGlyph& GlyphAtlas::Find(const GlyphLook& look, FontFaces::FaceId face, uint32_t glyph, int subpixel)
{
    const uint64_t key = static_cast<uint64_t>(face) << 40 | static_cast<uint64_t>(subpixel) << 32 | glyph;
    const auto [entry, isNew] = FindTable(look).glyphs.try_emplace(key);
    if (isNew)
        entry->second = Render(look, face, glyph, subpixel);
    return entry->second;
}

GlyphAtlas::Table& GlyphAtlas::FindTable(const GlyphLook& look)
{
    auto found = std::ranges::find(m_tables, look, [](const auto& table) { return table->look; });
    if (found == m_tables.end())
        found = m_tables.insert(found, std::make_unique<Table>(Table{.look = look}));
    std::rotate(m_tables.begin(), found, found + 1);
    return *m_tables.front();
}

AtlasGlyph GlyphAtlas::Render(const GlyphLook& look, FontFaces::FaceId face, uint32_t glyph, int subpixel)
{
    FT_Face outlines = FontFaces::Get().GetFace(face).ftFace;
    FT_BitmapGlyph rendered = outlines ? RenderOutline(look, outlines, glyph, subpixel) : nullptr;
    if (!rendered)
        return {};
    const FT_Bitmap& bitmap = rendered->bitmap;
    const auto width = static_cast<int>(bitmap.width);
    const auto height = static_cast<int>(bitmap.rows);
    AtlasGlyph packed;
    if (width > 0 && height > 0) {
        Bitmap pixels(width + 2 * Border, height + 2 * Border);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                pixels.At(x + Border, y + Border) = bitmap.buffer[y * bitmap.pitch + x] * 0x01010101u;
        packed = Pack(pixels);
        packed.bearing = {static_cast<float>(rendered->left - Border), static_cast<float>(rendered->top + Border)};
    }
    FT_Done_Glyph(&rendered->root);
    return packed;
}

AtlasGlyph GlyphAtlas::Pack(const Bitmap& pixels)
{
    if (pixels.width > PageSize || pixels.height > PageSize)
        return {};
    for (;; ++m_currentPage) {
        if (m_currentPage == m_pages.size())
            m_pages.push_back({.texture = std::make_unique<Texture>(PageSize, PageSize)});
        Page& page = m_pages[m_currentPage];
        if (page.y == 0 && page.x == 0) {
            page.texture->Reset();
            page.texture->Update(0, 0, Bitmap(WhiteSize, WhiteSize, 0xffffffff));
            page.texture->SetWhiteTexel(Vec2{WhiteSize, WhiteSize} * (0.5f / PageSize));
            page.x = page.rowHeight = WhiteSize;
        }
        if (page.x + pixels.width > PageSize) {
            page.y += page.rowHeight;
            page.x = page.rowHeight = 0;
        }
        if (page.y + pixels.height > PageSize)
            continue;
        page.texture->Update(page.x, page.y, pixels);
        constexpr float unit = 1.0f / PageSize;
        const Vec2 corner{static_cast<float>(page.x), static_cast<float>(page.y)};
        const Vec2 size{static_cast<float>(pixels.width), static_cast<float>(pixels.height)};
        page.x += pixels.width;
        page.rowHeight = std::max(page.rowHeight, pixels.height);
        return {.texture = page.texture.get(), .size = size, .uv = {corner * unit, size * unit}};
    }
}

} // namespace lantern
