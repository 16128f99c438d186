// Position, angle and field of view of the battle camera.
#pragma once

#include "engine/scene/Geometry.h"

namespace lantern::GameConstants {

inline constexpr Vec3 CameraTilt = {45, 0, 0};
// From the party to the camera; higher on tall screens.
inline Vec3 CameraOffset = {0, 14, -15};
inline Vec3 CameraOffsetTilted = {0, 11.5f, -17};
void SetupCameraPositions(int screenWidth, int screenHeight);

// In degrees, for the zoom of GameOptions (0.7 is the closest).
constexpr float GetCameraFieldOfView(float zoom)
{
    return (zoom - 0.7f) * 25 + 60;
}

} // namespace lantern::GameConstants
