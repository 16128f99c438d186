// Pixels in memory, and the files they come from and go to.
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
    std::vector<uint32_t> pixels; // bytes red, green, blue, alpha; colours are multiplied by alpha already

    Bitmap() = default;
    Bitmap(int width, int height, uint32_t pixel = 0)
        : width(width),
          height(height),
          pixels(static_cast<size_t>(width) * static_cast<size_t>(height), pixel)
    {
    }
    uint32_t& At(int x, int y) { return pixels[static_cast<size_t>(y) * static_cast<size_t>(width) + x]; }
    uint32_t At(int x, int y) const { return pixels[static_cast<size_t>(y) * static_cast<size_t>(width) + x]; }

    void Paste(const Bitmap& other, int x, int y); // what lies outside is left out
    Bitmap Shrink(int factor) const;               // each pixel mixes a square of that many in a row
};

// None when the file can't be read as a picture; the log says why.
std::optional<Bitmap> LoadBitmap(const std::filesystem::path& file);

// For pictures of the screen: fast, without transparency.
bool SaveBitmap(const Bitmap& bitmap, const std::filesystem::path& file);

} // namespace lantern
