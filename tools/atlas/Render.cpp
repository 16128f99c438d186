/*
 * Draws SVG text into a bitmap, finds the box around its visible pixels, cuts that box out, and
 * writes files under a temporary name first. Crop expects the bounds that FindTrimBounds gives for
 * the same bitmap. Failures to parse, draw or write are thrown as exceptions.
 */
#include "Render.h"

#include <algorithm>
#include <cmath>
#include <librsvg/rsvg.h>
#include <memory>
#include <stdexcept>
#include <unistd.h>

namespace lantern {

Bitmap Render(const std::string& svg, double scale)
{
    GError* error = nullptr;
    const std::unique_ptr<RsvgHandle, decltype(&g_object_unref)> handle(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error), g_object_unref);
    if (!handle)
        throw std::runtime_error(error->message);
    double width = 0, height = 0;
    rsvg_handle_get_intrinsic_size_in_pixels(handle.get(), &width, &height);

    // Rounded to whole pixels, so that the edges stay sharp.
    Bitmap bitmap(std::max(1, static_cast<int>(std::lround(width * scale))),
                  std::max(1, static_cast<int>(std::lround(height * scale))));
    // The surface has no memory of its own: cairo draws straight into the bitmap, whose rows
    // follow each other without padding, 4 bytes a pixel.
    cairo_surface_t* surface =
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(bitmap.pixels.data()), CAIRO_FORMAT_ARGB32,
                                            bitmap.width, bitmap.height, bitmap.width * 4);
    cairo_t* cairo = cairo_create(surface);
    const RsvgRectangle viewport{0, 0, double(bitmap.width), double(bitmap.height)};
    const bool drawn = rsvg_handle_render_document(handle.get(), cairo, &viewport, &error);
    cairo_destroy(cairo);
    // Completes pending drawing before the loop below reads the pixels, and ends cairo's use of
    // the bitmap's memory.
    cairo_surface_finish(surface);
    cairo_surface_destroy(surface);
    if (!drawn)
        throw std::runtime_error(error->message);

    // Swaps the lowest and the third byte and leaves alpha and green: 0x80102030 becomes
    // 0x80302010.
    for (uint32_t& pixel : bitmap.pixels) // cairo has blue where we have red
        pixel = (pixel & 0xff00ff00u) | (pixel >> 16 & 0xffu) | (pixel & 0xffu) << 16;
    return bitmap;
}

std::array<int, 4> FindTrimBounds(const Bitmap& bitmap)
{
    // Right and bottom are exclusive. A lone visible pixel at x 3, y 2 gives {3, 2, 4, 3}; if
    // right is still 0 at the end, no row had one.
    int left = bitmap.width, top = bitmap.height, right = 0, bottom = 0;
    for (int y = 0; y < bitmap.height; ++y) {
        const uint32_t* row = bitmap.pixels.data() + static_cast<size_t>(y) * bitmap.width;
        const uint32_t* end = row + bitmap.width;
        const auto isVisible = [](uint32_t pixel) { return pixel >> 24 != 0; };
        const uint32_t* first = std::find_if(row, end, isVisible);
        if (first == end)
            continue;
        // Needs no check for the row's start, because the pixel at `first` is visible and stops
        // it.
        while (!isVisible(end[-1]))
            --end;
        left = std::min(left, static_cast<int>(first - row));
        right = std::max(right, static_cast<int>(end - row));
        top = std::min(top, y);
        bottom = y + 1;
    }
    return right ? std::array{left, top, right, bottom} : std::array{0, 0, 0, 0};
}

Bitmap Crop(const Bitmap& bitmap, const std::array<int, 4>& bounds)
{
    const auto [left, top, right, bottom] = bounds;
    Bitmap cropped(right - left, bottom - top);
    cropped.Paste(bitmap, -left, -top);
    return cropped;
}

void WriteAtomically(const std::filesystem::path& file, const std::function<bool(const std::filesystem::path&)>& write)
{
    // In the target's own folder, so that the rename stays on one file system and swaps the file
    // in a single step.
    const std::filesystem::path temporary = file.string() + "." + std::to_string(getpid());
    if (!write(temporary))
        throw std::runtime_error("Can't write " + temporary.string());
    std::filesystem::rename(temporary, file);
}

} // namespace lantern
