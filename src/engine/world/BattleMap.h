// Battle maps: the ground with its props, light and weather.
#pragma once

#include <string_view>

namespace lantern {

class SceneObject;

// Appearance of a map along the road: `stretch` selects its props and the size of the town on the horizon, `town` which
// town that is, and `air` the stretch whose light and weather it has.
struct BattleMapVariant
{
    int stretch = -1; // -1: not on the road
    int air = 0;
    int town = 0;
    bool isMirrored = false;

    bool operator==(const BattleMapVariant&) const = default;
};

// Creates the objects of a map, such as "Map_01". A missing map is logged and returns false.
bool BuildBattleMap(SceneObject& parent, std::string_view name, const BattleMapVariant& variant = {});

} // namespace lantern
