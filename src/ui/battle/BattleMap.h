// Battle maps: the ground with its props, light and weather.
#pragma once

#include <string_view>

namespace lantern {

class SceneObject;

// Appearance of a map along the road, which has several stretches.
struct BattleMapVariant
{
    int stretch = -1;       // selects the props and the size of the town on the horizon; -1: not on the road
    int weatherStretch = 0; // whose light and weather it has
    int town = 0;           // which town is on the horizon
    bool isMirrored = false;

    bool operator==(const BattleMapVariant&) const = default;
};

// Creates the objects of a map, such as "Map_01". A missing map is logged and returns false.
bool BuildBattleMap(SceneObject& parent, std::string_view name, const BattleMapVariant& variant = {});

} // namespace lantern
