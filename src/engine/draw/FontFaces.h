// The fonts of the game, in the order of font fallback. They are opened when a text needs them.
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

    // Family names, first match first: the languages that share Han letters draw them differently.
    void SetFallbackOrder(std::span<const std::string> families);

    struct Face
    {
        FT_FaceRec_* ftFace = nullptr;
        hb_font_t* hbFont = nullptr; // measures in units of the face
        float unitsPerSize = 1000;
    };
    using FaceId = uint8_t;

    // The face that draws a letter; `current` when it can, so that marks stay with their letter. The first one where no
    // face can.
    FaceId Find(char32_t letter, std::optional<FaceId> current);
    const Face& GetFace(FaceId id);

    // A letter of plain English, without a search.
    struct AsciiGlyph
    {
        FaceId face = 0;
        uint32_t glyph = 0;
        float advance = 0; // for letters of size 1
    };
    const AsciiGlyph& FindAscii(char letter) const { return m_ascii[static_cast<unsigned char>(letter) & 127]; }

private:
    FontFaces();

    Face& Open(FaceId id);
    bool Has(FaceId id, char32_t letter);

    struct Entry
    {
        bool tried = false;
        Face face;
    };
    std::vector<Entry> m_faces; // by their place in the list of fonts that the game ships
    std::vector<FaceId> m_order;
    std::array<AsciiGlyph, 128> m_ascii;
};

} // namespace lantern
