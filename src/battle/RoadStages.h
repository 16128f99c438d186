// How the stages of the road are spread over its grounds.
#pragma once

#include <cstdint>

namespace lantern::RoadStages {

inline constexpr int StagesPerMap = 100; // then comes the next one
inline constexpr int GroundCount = 4;
inline constexpr int StagesPerCycle = StagesPerMap * GroundCount; // then they begin anew
inline constexpr int StagesPerSection = 20;                       // on which a ground looks the same

constexpr int GetMapIndex(std::int64_t stage)
{
    return static_cast<int>(stage / StagesPerMap % GroundCount);
}

constexpr int GetMapSection(std::int64_t stage) // of its ground
{
    return static_cast<int>(stage % StagesPerMap / StagesPerSection);
}

} // namespace lantern::RoadStages
