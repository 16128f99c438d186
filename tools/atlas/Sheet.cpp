/*
 * Turns a JSON list of SVG drawings into packed pages and an index that says where each sprite
 * lies. ReadSheet parses the list and derives the digest that names the results; SheetPages then
 * renders each distinct picture once, trims it and packs them all together. Draw may run on
 * several threads, but Finish needs every bitmap and so has to wait for the call of Draw that
 * returns true. Bitmaps and positions are kept per distinct picture, names and sizes per drawing,
 * and m_pictures links the two.
 */
#include "Sheet.h"

#include "engine/draw/formats/Page.h"

#include <cmath>
#include <fmt/format.h>
#include <fstream>
#include <glib.h>
#include <iterator>
#include <unordered_map>

namespace lantern {

namespace {

using Json = nlohmann::json;

// Pictures spread by up to one pixel on each side, so two neighbours that are 2 pixels apart don't
// paint over each other.
constexpr int Gap = 2;
constexpr int FreeRows = 4;                // at the bottom, where the game adds white pixels for plain boxes
constexpr std::string_view Revision = "2"; // increase it when the same drawings have to give new pages

std::string Digest(const std::string& text)
{
    gchar* sum =
        g_compute_checksum_for_data(G_CHECKSUM_SHA1, reinterpret_cast<const guchar*>(text.data()), text.size());
    // Keeps 12 of the 40 hex digits. GLib allocated the whole string, so it has to be freed here.
    const std::string digest(sum, 12);
    g_free(sum);
    return digest;
}

double Round(double value)
{
    return std::round(value * 1000) / 1000;
}

// Extrudes the edges of opaque pictures into the gap, so that texture filtering doesn't fade them.
void Paste(Bitmap& page, const Bitmap& bitmap, int x, int y, const std::array<bool, 4>& extruded)
{
    // A side that isn't extruded gets an offset of 0, which only repeats a paste. Both loops end
    // with 0, so that the unshifted picture comes last and lies on top of its shifted copies.
    const auto [left, top, right, bottom] = extruded;
    for (const int dy : {-int(top), int(bottom), 0})
        for (const int dx : {-int(left), int(right), 0})
            page.Paste(bitmap, x + dx, y + dy);
}

Bitmap RenderNamed(const Drawing& drawing, double density)
{
    try {
        return Render(drawing.svg, density);
    } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("{} can't be rendered: {}", drawing.name, error.what()));
    }
}

} // namespace

Sheet ReadSheet(const std::filesystem::path& file)
{
    std::ifstream in(file, std::ios::binary);
    const std::string text(std::istreambuf_iterator<char>(in), {});
    const Json json = Json::parse(text);
    // The digest covers the raw text, so even a change of white space gives the sheet a new name
    // and new pages.
    Sheet sheet{json.at("atlas"), json.at("sheet"), json.at("density"), {}, Digest(std::string(Revision) + text)};
    for (const Json& drawing : json.at("drawings"))
        sheet.drawings.push_back({drawing.at("name"), drawing.at("size"), drawing.at("slice"), drawing.at("svg")});
    return sheet;
}

std::string GetStem(const Sheet& sheet)
{
    return fmt::format("{}-{}-{}", sheet.atlas, sheet.name, sheet.digest);
}

SheetPages::SheetPages(const Sheet& sheet, double scale) : m_sheet(sheet), m_density(sheet.density * scale)
{
    // Drawings with the same SVG text share one picture: texts A, B, A give two entries in m_drawn
    // and {0, 1, 0} in m_pictures. The keys and the drawing pointers refer to the sheet's own
    // strings and vector, so the sheet must outlive this object unchanged.
    std::unordered_map<std::string_view, size_t> known;
    for (const Drawing& drawing : sheet.drawings) {
        const auto [entry, isNew] = known.try_emplace(drawing.svg, m_drawn.size());
        if (isNew)
            m_drawn.push_back({&drawing, {}, {}, {}});
        m_pictures.push_back(entry->second);
    }
    m_remaining = m_drawn.size();
}

bool SheetPages::Draw(size_t picture)
{
    Drawn& drawn = m_drawn[picture];
    const Drawing& drawing = *drawn.drawing;
    const Bitmap bitmap = RenderNamed(drawing, m_density);
    drawn.fullSize = {bitmap.width, bitmap.height};
    const bool isSliced = drawing.slice != std::array<double, 4>{}; // nine-slices keep their full size
    drawn.trimmed = isSliced ? std::array{0, 0, bitmap.width, bitmap.height} : FindTrimBounds(bitmap);
    drawn.bitmap = Crop(bitmap, drawn.trimmed);
    // The counter is the only thing that threads share here, as each writes to its own element.
    // Each picture must be drawn exactly once, or the count reaches 0 too early or not at all.
    return --m_remaining == 0;
}

void SheetPages::Finish(const std::filesystem::path& folder)
{
    std::vector<PixelSize> sizes;
    for (const Drawn& drawn : m_drawn)
        sizes.push_back({drawn.bitmap.width, drawn.bitmap.height});
    const Packing packing = Pack(sizes, Gap);

    std::vector<Bitmap> pages;
    for (const auto& [width, height] : packing.pages)
        pages.emplace_back(width, height + FreeRows);
    for (size_t i = 0; i < m_drawn.size(); ++i) {
        const auto& [drawing, fullSize, trimmed, bitmap] = m_drawn[i];
        // A fully transparent drawing was cropped to nothing. It has no pixels to paste, but still
        // gets its entry in the index.
        if (bitmap.pixels.empty())
            continue;
        // Only edges that reach the drawing's own border are extruded. Where transparent pixels
        // were trimmed off, the picture should fade out.
        const std::array extruded{trimmed[0] == 0, trimmed[1] == 0, trimmed[2] == fullSize[0],
                                  trimmed[3] == fullSize[1]};
        Paste(pages[packing.positions[i].page], bitmap, packing.positions[i].x, packing.positions[i].y, extruded);
    }

    const std::string stem = GetStem(m_sheet);
    Json index{{"pages", Json::array()}, {"sprites", Json::object()}};
    for (size_t i = 0; i < pages.size(); ++i) {
        const std::string file = fmt::format("{}-{}{}", stem, i, PageExtension);
        WriteAtomically(folder / file,
                        [&](const std::filesystem::path& temporary) { return SavePage(pages[i], temporary); });
        index["pages"].push_back({{"file", file}, {"size", {pages[i].width, pages[i].height}}});
    }
    for (size_t i = 0; i < m_sheet.drawings.size(); ++i) {
        const Drawing& drawing = m_sheet.drawings[i];
        const Drawn& drawn = m_drawn[m_pictures[i]];
        const Packing::Position& position = packing.positions[m_pictures[i]];
        const auto [width, height] = drawing.size;
        // Worked out per drawing, since two drawings can share a picture and differ in size. If 32
        // units were drawn as 64 pixels, a pixel is 0.5 units, and 10 trimmed pixels move the
        // sprite by 5.
        const double unitX = width / drawn.fullSize[0], unitY = height / drawn.fullSize[1]; // of a pixel
        Json& sprite = index["sprites"][drawing.name];
        sprite["page"] = position.page;
        sprite["pixels"] = {position.x, position.y, drawn.bitmap.width, drawn.bitmap.height};
        sprite["drawn"] = {Round(drawn.trimmed[0] * unitX), Round(drawn.trimmed[1] * unitY),
                           Round(drawn.bitmap.width * unitX), Round(drawn.bitmap.height * unitY)};
        sprite["size"] = drawing.size;
        if (drawing.slice != std::array<double, 4>{})
            sprite["slice"] = drawing.slice;
    }
    // Written after all pages, because RenderMissing takes an existing index as the sign of a
    // complete sheet.
    WriteAtomically(folder / (stem + ".json"),
                    [&](const std::filesystem::path& file) { return (std::ofstream(file) << index).good(); });
    m_drawn.clear(); // frees hundreds of megabytes over all sheets
}

} // namespace lantern
