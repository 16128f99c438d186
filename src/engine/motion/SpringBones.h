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
    // Turns the loose ones of a pose. `before` is where the bones were in the last one.
    void Apply(std::span<const Bone> bones, std::span<BonePose> poses, std::span<const Transform2D> before,
               float seconds);

private:
    struct SpringState
    {
        float turn = 0; // on top of that of the clip
        float speed = 0;
        float carrier = 0; // rotation of all bones that it hangs on
        Vec2 pivot;
    };
    void Follow(SpringState& state, const Bone& bone, float carrier, Vec2 pivot, float seconds) const;

    std::vector<SpringState> m_states; // one for each bone
    std::vector<float> m_carriers;     // how far each bone is turned in the picture
    bool m_isMoving = false;           // there was a pose before
};

} // namespace lantern
