// Packs rectangles onto as few atlas pages as possible.
#pragma once

#include <array>
#include <span>
#include <vector>

namespace lantern {

using PixelSize = std::array<int, 2>;

struct Packing
{
    struct Position
    {
        size_t page;
        int x;
        int y;
    };
    std::vector<PixelSize> pages;
    std::vector<Position> positions; // in the order of the pictures
};

constexpr int PageLimit = 2048;

// Leaves `gap` pixels between pictures, and half of that at the page's edges.
Packing Pack(std::span<const PixelSize> pictures, int gap);

} // namespace lantern
