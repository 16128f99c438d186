#include "engine/draw/FontFaces.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/draw/GlyphAtlas.h"

#include <algorithm>
#include <fmt/format.h>
#include <ft2build.h>
#include <hb-ft.h>
#include <hb-ot.h>
#include <utility>

#include FT_FREETYPE_H

namespace lantern {

namespace {

struct FontFile
{
    const char* family;
    const char* file;
    int index; // of the face in its file
};

constexpr FontFile Fonts[] = {
    {"Noto Sans", "NotoSans-Bold.ttf", 0},       {"Noto Sans Thai", "NotoSansThai-Bold.ttf", 0},
    {"Noto Sans TC", "NotoSansCJK-Bold.ttc", 3}, {"Noto Sans SC", "NotoSansCJK-Bold.ttc", 2},
    {"Noto Sans JP", "NotoSansCJK-Bold.ttc", 0}, {"Noto Sans KR", "NotoSansCJK-Bold.ttc", 1}};

bool IsMark(char32_t character)
{
    const auto kind = hb_unicode_general_category(hb_unicode_funcs_get_default(), character);
    return kind == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK || kind == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK ||
           character == 0x200D || character == ' ';
}

} // namespace

FontFaces& FontFaces::Get()
{
    static FontFaces faces;
    return faces;
}

FontFaces::FontFaces() : m_faces(std::size(Fonts))
{
    SetFallbackOrder({});
}

FontFaces::~FontFaces()
{
    for (const Entry& entry : m_faces) {
        hb_font_destroy(entry.face.hbFont);
        FT_Done_Face(entry.face.ftFace);
    }
}

void FontFaces::SetFallbackOrder(std::span<const std::string> families)
{
    m_order.clear();
    const auto add = [this](FaceId id) {
        if (std::ranges::find(m_order, id) == m_order.end())
            m_order.push_back(id);
    };
    for (const std::string& family : families)
        for (FaceId id = 0; id < std::size(Fonts); ++id)
            if (family == Fonts[id].family)
                add(id);
    for (FaceId id = 0; id < std::size(Fonts); ++id)
        add(id);

    for (char character = ' '; character < 0x7f; ++character) {
        AsciiGlyph& ascii = m_ascii[static_cast<size_t>(character)];
        ascii = {.face = Find(static_cast<char32_t>(character), std::nullopt)};
        const Face& face = GetFace(ascii.face);
        if (face.hbFont && hb_font_get_nominal_glyph(face.hbFont, static_cast<hb_codepoint_t>(character), &ascii.glyph))
            ascii.advance =
                static_cast<float>(hb_font_get_glyph_h_advance(face.hbFont, ascii.glyph)) / face.unitsPerSize;
    }
    GlyphAtlas::Get().Clear();
}

FontFaces::Face& FontFaces::Open(FaceId id)
{
    Entry& entry = m_faces[id];
    if (std::exchange(entry.tried, true))
        return entry.face;
    static FT_Library library = [] {
        FT_Library created = nullptr;
        FT_Init_FreeType(&created);
        return created;
    }();
    const FontFile& font = Fonts[id];
    const auto file = Paths::Get().assets / "fonts" / font.file;
    FT_Face outlines = nullptr;
    if (FT_New_Face(library, file.c_str(), font.index, &outlines) != 0 || !FT_IS_SCALABLE(outlines)) {
        LogProblem(fmt::format("The font {} can't be read", file.string()));
        return entry.face;
    }
    hb_face_t* tables = hb_ft_face_create_referenced(outlines);
    entry.face.ftFace = outlines;
    entry.face.hbFont = hb_font_create(tables);
    entry.face.unitsPerSize = outlines->units_per_EM;
    hb_ot_font_set_funcs(entry.face.hbFont);
    hb_face_destroy(tables);
    return entry.face;
}

bool FontFaces::HasGlyph(FaceId id, char32_t character)
{
    hb_codepoint_t glyph = 0;
    const Face& face = Open(id);
    return face.hbFont && hb_font_get_nominal_glyph(face.hbFont, character, &glyph);
}

FontFaces::FaceId FontFaces::Find(char32_t character, std::optional<FaceId> current)
{
    if (current && IsMark(character) && HasGlyph(*current, character))
        return *current;
    for (FaceId id : m_order)
        if (HasGlyph(id, character))
            return id;
    return m_order.front();
}

const FontFaces::Face& FontFaces::GetFace(FaceId id)
{
    return Open(id);
}

} // namespace lantern
