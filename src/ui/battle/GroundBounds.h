// Bounding box on the ground.
#pragma once

#include "engine/scene/Geometry.h"

#include <algorithm>

namespace lantern {

struct GroundBounds
{
    Vec3 min{1e9f, 0, 1e9f};
    Vec3 max{-1e9f, 0, -1e9f};

    bool IsEmpty() const { return min.x > max.x; }
    Vec3 Middle() const { return (min + max) * 0.5f; }
    void Add(const Vec3& position, float width = 0)
    {
        min = {std::min(min.x, position.x - width / 2), 0, std::min(min.z, position.z)};
        max = {std::max(max.x, position.x + width / 2), 0, std::max(max.z, position.z)};
    }
    GroundBounds Mirror(float x) const { return {{2 * x - max.x, 0, min.z}, {2 * x - min.x, 0, max.z}}; }
};

} // namespace lantern
