#include "core/constants/Camera.h"

#include <algorithm>

namespace lantern::GameConstants {

void SetupCameraPositions(int screenWidth, int screenHeight)
{
    const int aspect = screenWidth > 0 ? screenHeight / screenWidth : 1; // rounded down
    const float rise = static_cast<float>(std::max(0, aspect - 1)) * 1.35f;
    CameraOffset = {0, 14 + rise, -15};
    CameraOffsetTilted = {0, 11.5f + rise, -17};
}

} // namespace lantern::GameConstants
