// Glyph atlas: a cache of rendered glyphs. Each is rendered once, in its size on the screen, and packed into shared
// textures.
#pragma once

#include "engine/draw/FontFaces.h"
#include "engine/draw/Texture.h"
#include "engine/scene/Geometry.h"

#include <array>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

namespace lantern {

// Glyphs with the same look share a table.
struct GlyphLook
{
    float size = 0;         // in pixels, as everything here
    float outlineWidth = 0; // above 0: the glyph thickened by this width, to draw behind the normal one
    bool heavy = false;

    bool operator==(const GlyphLook&) const = default;
};

struct AtlasGlyph
{
    Texture* texture = nullptr; // null for a space
    Vec2 bearing;               // from the pen to the upper left corner, y upwards
    Vec2 size;
    Box uv;
};

class GlyphAtlas
{
public:
    static GlyphAtlas& Get();

    // `subpixel`: offset to the right, in quarters of a pixel.
    const AtlasGlyph& Find(const GlyphLook& look, FontFaces::FaceId face, uint32_t glyph, int subpixel);

    // Changes when glyphs that were found before are no longer valid.
    unsigned GetGeneration() const { return m_generation; }
    void Clear();

    // Clears the atlas when `scale`, the pixels per canvas unit, has changed, or when it has too many pages.
    void BeginFrame(float scale);
    float GetScale() const { return m_scale; }

private:
    struct Table
    {
        GlyphLook look;
        std::unordered_map<uint64_t, AtlasGlyph> glyphs;
    };
    struct Page
    {
        std::unique_ptr<Texture> texture;
        int x = 0;
        int y = 0;
        int rowHeight = 0;
    };

    Table& FindTable(const GlyphLook& look);
    AtlasGlyph Render(const GlyphLook& look, FontFaces::FaceId face, uint32_t glyph, int subpixel);
    AtlasGlyph Pack(const Bitmap& pixels);

    std::vector<std::unique_ptr<Table>> m_tables; // the last one used comes first
    std::vector<Page> m_pages;
    size_t m_currentPage = 0;
    unsigned m_generation = 1;
    unsigned m_rendererGeneration = 0;
    float m_scale = 1;
};

} // namespace lantern
