// Where the camera of the battle stands.
#pragma once

#include "engine/scene/Geometry.h"

namespace lantern::GameConstants {

inline constexpr Vec3 CameraTilt = {45, 0, 0};
// From the party to the camera. Long screens see more of the road.
inline Vec3 CameraOffset = {0, 14, -15};
inline Vec3 CameraOffsetTilted = {0, 11.5f, -17};
void SetupCameraPositions(int screenWidth, int screenHeight);

// In degrees, for the zoom that the player has chosen (0.7 is the nearest).
constexpr float GetCameraFieldOfView(float zoom)
{
    return (zoom - 0.7f) * 25 + 60;
}

} // namespace lantern::GameConstants
