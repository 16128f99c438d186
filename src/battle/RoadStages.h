// How the stages of the road are spread over its grounds.
#pragma once

#include <cstdint>

namespace lantern::RoadStages {

inline constexpr int OfGround = 100; // then comes the next one
inline constexpr int GroundCount = 4;
inline constexpr int OfRound = OfGround * GroundCount; // then they begin anew
inline constexpr int OfStretch = 20;                   // on which a ground looks the same

constexpr int GetGround(std::int64_t stage)
{
    return static_cast<int>(stage / OfGround % GroundCount);
}

constexpr int GetStretch(std::int64_t stage) // of its ground
{
    return static_cast<int>(stage % OfGround / OfStretch);
}

} // namespace lantern::RoadStages
