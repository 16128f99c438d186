// Card costs of levels from 50 on, in bands of ten levels, by rarity.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

namespace lantern {

using CardPrices = std::array<std::array<int, 5>, 5>; // [rarity][(level - 50) / 10]

constexpr std::int64_t GetCardPrice(const CardPrices& prices, int rarity, std::int64_t level)
{
    if (level < 50 || rarity < 0 || rarity >= static_cast<int>(prices.size()))
        return 0;
    return prices[rarity][std::min<std::int64_t>((level - 50) / 10, 4)];
}

} // namespace lantern
