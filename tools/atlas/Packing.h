// Finds places for pictures on as few pages as possible.
#pragma once

#include <array>
#include <span>
#include <vector>

namespace lantern {

using PixelSize = std::array<int, 2>;

struct Packing
{
    struct Place
    {
        size_t page;
        int x;
        int y;
    };
    std::vector<PixelSize> pages;
    std::vector<Place> places; // in the order of the pictures
};

constexpr int PageLimit = 2048;

// Pictures stand `gap` pixels apart, and half of that away from the edge of the page.
Packing Pack(std::span<const PixelSize> pictures, int gap);

} // namespace lantern
