#include "Packing.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace lantern {

// Shelf packing: rows of pictures, sorted by height, so that the pictures of a row waste little space.
Packing Pack(std::span<const PixelSize> pictures, int gap)
{
    std::vector<size_t> order(pictures.size());
    std::iota(order.begin(), order.end(), size_t{0});
    std::ranges::sort(order, {}, [&](size_t i) { return std::pair(-pictures[i][1], i); });

    double area = 0;
    int widest = 0;
    for (const auto& [width, height] : pictures) {
        area += double(width + gap) * (height + gap);
        widest = std::max(widest, width + gap);
    }
    const int pageWidth = std::max(widest, std::min(PageLimit, static_cast<int>(std::sqrt(area * 1.08)) + gap));

    Packing packing;
    packing.positions.resize(pictures.size());
    int x = 0, y = 0, rowHeight = 0;
    for (const size_t i : order) {
        const auto [width, height] = std::array{pictures[i][0] + gap, pictures[i][1] + gap};
        if (x + width > pageWidth) {
            x = 0;
            y += rowHeight;
            rowHeight = 0;
        }
        if (packing.pages.empty() || (y > 0 && y + height > PageLimit)) {
            packing.pages.push_back({0, 0});
            x = y = rowHeight = 0;
        }
        packing.positions[i] = {packing.pages.size() - 1, x + gap / 2, y + gap / 2};
        x += width;
        rowHeight = std::max(rowHeight, height);
        auto& [usedWidth, usedHeight] = packing.pages.back();
        usedWidth = std::max(usedWidth, x);
        usedHeight = std::max(usedHeight, y + height);
    }
    return packing;
}

} // namespace lantern
