// Pixels in memory, and the files they come from and go to.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <vector>

namespace lantern {

struct Picture
{
    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels; // bytes red, green, blue, alpha; colours are multiplied by alpha already

    Picture() = default;
    Picture(int width, int height, uint32_t pixel = 0)
        : width(width),
          height(height),
          pixels(static_cast<size_t>(width) * static_cast<size_t>(height), pixel)
    {
    }
    uint32_t& At(int x, int y) { return pixels[static_cast<size_t>(y) * static_cast<size_t>(width) + x]; }
    uint32_t At(int x, int y) const { return pixels[static_cast<size_t>(y) * static_cast<size_t>(width) + x]; }

    void Paste(const Picture& other, int x, int y); // what lies outside is left out
    Picture Shrink(int factor) const;               // each pixel mixes a square of that many in a row
};

// None when the file can't be read as a picture; the log says why.
std::optional<Picture> LoadPicture(const std::filesystem::path& file);

// For pictures of the screen: fast, without transparency.
bool SavePicture(const Picture& picture, const std::filesystem::path& file);

} // namespace lantern
