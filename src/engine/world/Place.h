// The places that battles are fought in.
#pragma once

#include <string_view>

namespace lantern {

class SceneObject;

// Lays out one of the places that the game ships, such as "Map_01", with all that stands there. False when there is no
// such place; the log says so.
bool BuildPlace(SceneObject& parent, std::string_view name);

} // namespace lantern
