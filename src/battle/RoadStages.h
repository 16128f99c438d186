// Maps of the lobby's stages: a new map every 100 stages, and every 20 a new stretch of it, with other props and
// weather.
#pragma once

#include <cstdint>

namespace lantern::RoadStages {

inline constexpr int StagesPerMap = 100;
inline constexpr int MapCount = 4;
inline constexpr int StagesPerCycle = StagesPerMap * MapCount; // then the maps repeat
inline constexpr int StagesPerStretch = 20;

constexpr int GetMapIndex(std::int64_t stage)
{
    return static_cast<int>(stage / StagesPerMap % MapCount);
}

constexpr int GetMapStretch(std::int64_t stage)
{
    return static_cast<int>(stage % StagesPerMap / StagesPerStretch);
}

} // namespace lantern::RoadStages
