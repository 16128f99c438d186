// Drawings turned into pixels.
#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace lantern {

// Bytes red, green, blue, alpha; colours are multiplied by alpha already.
struct Picture
{
    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels;

    Picture() = default;
    Picture(int width, int height) : width(width), height(height), pixels(static_cast<size_t>(width) * height) {}
    uint32_t* Row(int y) { return pixels.data() + static_cast<size_t>(y) * width; }
    const uint32_t* Row(int y) const { return pixels.data() + static_cast<size_t>(y) * width; }
};

// Draws an SVG document at so many pixels to one of its units.
Picture Render(const std::string& svg, double scale);

// left, top, right, bottom of what is not empty; all 0 when everything is.
std::array<int, 4> FindContent(const Picture& picture);

Picture Cut(const Picture& picture, const std::array<int, 4>& part);

// Calls write with a file beside the wanted one, which takes its place once it is complete.
void WriteWhole(const std::filesystem::path& file, const std::function<void(const std::filesystem::path&)>& write);

void SavePng(const Picture& picture, const std::filesystem::path& file);
Picture LoadPng(const std::filesystem::path& file);

} // namespace lantern
