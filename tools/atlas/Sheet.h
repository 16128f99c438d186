// A sprite sheet: drawings that are packed onto the same atlas pages. When one of them changes, its sheet is rebuilt.
#pragma once

#include "Packing.h"
#include "Render.h"

#include <atomic>
#include <filesystem>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

namespace lantern {

struct Drawing
{
    std::string name;
    std::array<double, 2> size;
    std::array<double, 4> slice; // nine-slice edges: left, right, top, bottom
    std::string svg;
};

struct Sheet
{
    std::string atlas;
    std::string name;
    double density = 1; // pixels per unit of its drawings, at full scale
    std::vector<Drawing> drawings;
    std::string digest; // of all that its pages depend on
};

Sheet ReadSheet(const std::filesystem::path& file);

// Renders a sheet's pages at one scale. Any thread may draw any picture; the thread that drew the last one calls
// Finish.
class SheetPages
{
public:
    SheetPages(const Sheet& sheet, double scale);

    const Sheet& GetSheet() const { return m_sheet; }
    size_t GetPictureCount() const { return m_drawn.size(); }

    bool Draw(size_t picture); // true for the last one
    // Writes the pages into a folder, and then their index, "{atlas}-{name}-{digest}.json".
    void Finish(const std::filesystem::path& folder);

private:
    struct Drawn
    {
        const Drawing* drawing;
        PixelSize fullSize;
        std::array<int, 4> trimmed; // left, top, right and bottom of the part that the page holds
        Bitmap bitmap;
    };

    const Sheet& m_sheet;
    double m_density;
    std::vector<Drawn> m_drawn;     // without duplicates
    std::vector<size_t> m_pictures; // index in m_drawn for each drawing
    std::atomic<size_t> m_remaining;
};

std::string GetStem(const Sheet& sheet);

} // namespace lantern
