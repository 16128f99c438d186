// The places that battles are fought in.
#pragma once

#include <string_view>

namespace lantern {

class SceneObject;

// A place that one passes on the road has stretches: on each, other things stand at the wayside, and the town on the
// horizon is nearer. They may be seen in the light and the weather of another one.
struct BattleMapVariant
{
    int stretch = -1; // none: as battles elsewhere see the place
    int air = 0;
    int town = 0;
    bool isMirrored = false;

    bool operator==(const BattleMapVariant&) const = default;
};

// Lays out one of the places that the game ships, such as "Map_01", with all that stands there. False when there is no
// such place; the log says so.
bool BuildBattleMap(SceneObject& parent, std::string_view name, const BattleMapVariant& variant = {});

} // namespace lantern
