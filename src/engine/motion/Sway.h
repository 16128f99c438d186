// Hair, capes, tails and lamps hang loosely: they come a little after the body that carries them, and swing out when it
// stops. No clip has to say so.
#pragma once

#include "engine/scene/Geometry.h"

#include <span>
#include <vector>

namespace lantern {

struct Bone;
struct BoneMove;

class Sway
{
public:
    // Turns the loose ones of a pose. `before` is where the bones were in the last one.
    void Apply(std::span<const Bone> bones, std::span<BoneMove> moves, std::span<const Transform2D> before,
               float seconds);

private:
    struct Swing
    {
        float turn = 0; // on top of that of the clip
        float speed = 0;
        float carrier = 0; // how far all turned that it hangs on
        Vec2 pivot;
    };
    void Follow(Swing& swing, const Bone& bone, float carrier, Vec2 pivot, float seconds) const;

    std::vector<Swing> m_swings;   // one for each bone
    std::vector<float> m_carriers; // how far each bone is turned in the picture
    bool m_isMoving = false;       // there was a pose before
};

} // namespace lantern
