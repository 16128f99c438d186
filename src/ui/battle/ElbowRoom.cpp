#include "ui/battle/ElbowRoom.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
constexpr float Width = 1.5f; // that each wants for itself
constexpr float Depth = 1.1f;
constexpr float Pressure = 5;     // units a second, when two stand in one place
constexpr float Homesickness = 1; // parts of the shift a second
constexpr float Farthest = 1.3f;
} // namespace

void MakeRoom(std::span<const Elbows> fighters, float seconds)
{
    for (size_t i = 0; i < fighters.size(); ++i)
        for (size_t j = i + 1; j < fighters.size(); ++j) {
            Vec3 way = fighters[j].place + *fighters[j].shift - fighters[i].place - *fighters[i].shift;
            if (std::abs(way.x) >= Width || std::abs(way.z) >= Depth)
                continue;
            if (std::abs(way.x) + std::abs(way.z) < 0.01f)
                way = {j % 2 ? 0.1f : -0.1f, 0, j % 3 ? 0.1f : -0.1f};
            const float distance = std::hypot(way.x / Width, way.z / Depth);
            if (distance >= 1)
                continue;
            const Vec3 step =
                Vec3{way.x, 0, way.z} * ((1 - distance) * Pressure * seconds / 2 / std::hypot(way.x, way.z));
            *fighters[i].shift += step * -1;
            *fighters[j].shift += step;
        }
    for (const Elbows& fighter : fighters) {
        const float length = std::max(fighter.shift->Length(), 0.001f);
        *fighter.shift = *fighter.shift * (std::min(length, Farthest) / length * std::exp(-Homesickness * seconds));
    }
}

} // namespace lantern
