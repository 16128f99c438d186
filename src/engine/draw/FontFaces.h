// The game's fonts, with font fallback. They are opened when a text needs them.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

struct FT_FaceRec_;
struct hb_font_t;

namespace lantern {

class FontFaces
{
public:
    static FontFaces& Get();
    ~FontFaces();

    // Family names, preferred ones first: languages that share Han characters draw them differently.
    void SetFallbackOrder(std::span<const std::string> families);

    struct Face
    {
        FT_FaceRec_* ftFace = nullptr;
        hb_font_t* hbFont = nullptr; // measures in units of the face
        float unitsPerSize = 1000;
    };
    using FaceId = uint8_t;

    // The first face with a glyph for this character, or the first of all if none has one. Combining marks stay in the
    // `current` face if possible.
    FaceId Find(char32_t character, std::optional<FaceId> current);
    const Face& GetFace(FaceId id);

    // Glyphs of ASCII characters, without a search.
    struct AsciiGlyph
    {
        FaceId face = 0;
        uint32_t glyph = 0;
        float advance = 0; // at font size 1
    };
    const AsciiGlyph& FindAscii(char character) const { return m_ascii[static_cast<unsigned char>(character) & 127]; }

private:
    FontFaces();

    Face& Open(FaceId id);
    bool HasGlyph(FaceId id, char32_t character);

    struct Entry
    {
        bool tried = false;
        Face face;
    };
    std::vector<Entry> m_faces; // by FaceId
    std::vector<FaceId> m_order;
    std::array<AsciiGlyph, 128> m_ascii;
};

} // namespace lantern
