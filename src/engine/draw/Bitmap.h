// An image in memory, and reading and writing image files.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <vector>

namespace lantern {

struct Bitmap
{
    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels; // RGBA bytes with premultiplied alpha

    Bitmap() = default;
    Bitmap(int width, int height, uint32_t pixel = 0)
        : width(width),
          height(height),
          pixels(static_cast<size_t>(width) * static_cast<size_t>(height), pixel)
    {
    }
    uint32_t& At(int x, int y) { return pixels[static_cast<size_t>(y) * static_cast<size_t>(width) + x]; }
    uint32_t At(int x, int y) const { return pixels[static_cast<size_t>(y) * static_cast<size_t>(width) + x]; }

    void Paste(const Bitmap& other, int x, int y); // clipped to this bitmap
    Bitmap Shrink(int factor) const;               // by averaging
};

// None when the file can't be read; the reason is logged.
std::optional<Bitmap> LoadBitmap(const std::filesystem::path& file);

// As PNG without transparency, compressed for speed.
bool SaveBitmap(const Bitmap& bitmap, const std::filesystem::path& file);

} // namespace lantern
