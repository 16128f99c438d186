// The glyph cache: letters are drawn once, in their size on the screen, and kept on common textures.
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

// How letters of one look are drawn: they share a table.
struct GlyphLook
{
    float size = 0;         // in pixels, as all here
    float outlineWidth = 0; // of the outline; 0 for the letter itself
    bool heavy = false;

    bool operator==(const GlyphLook&) const = default;
};

struct AtlasGlyph
{
    Texture* texture = nullptr; // none for a blank
    Vec2 bearing;               // the upper left one, from the pen, y upwards
    Vec2 size;
    Box uv;
};

class GlyphAtlas
{
public:
    static GlyphAtlas& Get();

    // `shift` is the part of a pixel, in quarters, by which the letter stands further right.
    const AtlasGlyph& Find(const GlyphLook& look, FontFaces::FaceId face, uint32_t glyph, int shift);

    // Raised whenever letters that were found before are gone.
    unsigned GetGeneration() const { return m_generation; }
    void Clear();

    // Begins anew when the window shows a canvas unit with another number of pixels, or when there are too many pages.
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
    AtlasGlyph Draw(const GlyphLook& look, FontFaces::FaceId face, uint32_t glyph, int shift);
    AtlasGlyph Place(const Bitmap& pixels);

    std::vector<std::unique_ptr<Table>> m_tables; // the last one used stands first
    std::vector<Page> m_pages;
    size_t m_current = 0; // the page that is being filled
    unsigned m_generation = 1;
    unsigned m_window = 0;
    float m_scale = 1;
};

} // namespace lantern
