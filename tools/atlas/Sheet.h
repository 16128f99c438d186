// Drawings that are packed together: they share pages, and are made anew together when one of them changes.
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
    std::array<double, 4> slice; // edges that keep their size when it is stretched: left, right, top, bottom
    std::string svg;
};

struct Sheet
{
    std::string atlas;
    std::string name;
    double density = 1; // pixels for each unit of its drawings, in the larger scale
    std::vector<Drawing> drawings;
    std::string digest; // another one whenever its pages would look different
};

Sheet ReadSheet(const std::filesystem::path& file);

// Turns the drawings of a sheet into pages of one scale. Any thread may draw any of its pictures; the one that has
// drawn the last calls Finish.
class SheetPages
{
public:
    SheetPages(const Sheet& sheet, double scale);

    const Sheet& GetSheet() const { return m_sheet; }
    size_t GetPictureCount() const { return m_drawn.size(); }

    bool Draw(size_t picture); // true for the last one
    // Writes the pages into a folder, and then "{atlas}-{name}-{digest}.json": which they are and what lies where.
    void Finish(const std::filesystem::path& folder);

private:
    struct Drawn
    {
        const Drawing* drawing;
        PixelSize whole;
        std::array<int, 4> content; // left, top, right, bottom of what the page holds
        Bitmap bitmap;
    };

    const Sheet& m_sheet;
    double m_density;
    std::vector<Drawn> m_drawn;     // no two are equal
    std::vector<size_t> m_pictures; // for each drawing its picture
    std::atomic<size_t> m_left;
};

std::string GetStem(const Sheet& sheet);

} // namespace lantern
