// Maps of the lobby's stages: every 100 stages have another map, in sections of 20.
#pragma once

#include <cstdint>

namespace lantern::RoadStages {

inline constexpr int StagesPerMap = 100;
inline constexpr int MapCount = 4;
inline constexpr int StagesPerCycle = StagesPerMap * MapCount; // then the maps repeat
inline constexpr int StagesPerSection = 20;

constexpr int GetMapIndex(std::int64_t stage)
{
    return static_cast<int>(stage / StagesPerMap % MapCount);
}

constexpr int GetMapSection(std::int64_t stage)
{
    return static_cast<int>(stage % StagesPerMap / StagesPerSection);
}

} // namespace lantern::RoadStages
