// Secondary motion: hair, capes, tails and lanterns follow the body on damped springs, without key frames.
#pragma once

#include "engine/scene/Geometry.h"

#include <span>
#include <vector>

namespace lantern {

struct Bone;
struct BonePose;

class SpringBones
{
public:
    // Adds to the rotations of bones with a spring. `last`: the transforms of the previous frame.
    void Apply(std::span<const Bone> bones, std::span<BonePose> poses, std::span<const Transform2D> last,
               float seconds);

private:
    struct SpringState
    {
        float deflection = 0; // added to the rotation of the clip
        float speed = 0;
        float rotation = 0; // of the bone and all its parents
        Vec2 pivot;
    };
    static void Simulate(SpringState& state, const Bone& bone, float rotation, Vec2 pivot, float seconds);

    std::vector<SpringState> m_states; // by bone
    std::vector<float> m_rotations;    // by bone, including all parents
    bool m_hasLast = false;
};

} // namespace lantern
