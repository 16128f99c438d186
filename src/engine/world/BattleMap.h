// The places that battles are fought in.
#pragma once

#include <string_view>

namespace lantern {

class SceneObject;

// How a map looks along the road: `stretch` selects its props and the size of the town on the horizon, `town` which
// town that is, and `air` the stretch whose light and weather it has.
struct BattleMapVariant
{
    int stretch = -1; // -1: the map as battles off the road show it
    int air = 0;
    int town = 0;
    bool isMirrored = false;

    bool operator==(const BattleMapVariant&) const = default;
};

// Lays out one of the places that the game ships, such as "Map_01", with all that stands there. False when there is no
// such place; the log says so.
bool BuildBattleMap(SceneObject& parent, std::string_view name, const BattleMapVariant& variant = {});

} // namespace lantern
