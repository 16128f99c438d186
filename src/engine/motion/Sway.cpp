/*
 * Makes loosely hung bones trail the pose. Apply adds up the turns of a bone's carriers, and
 * Follow moves a damped swing by how far they turned and how fast the pivot travelled. The swing
 * is added to the pose after the carrier value is stored, so a bone doesn't drive itself.
 */
#include "engine/motion/Sway.h"

#include "engine/motion/Rig.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

constexpr float Pull = 230;    // back to rest: about two and a half swings a second
constexpr float Friction = 11; // of which two or three can be seen
// In one step the pull takes back 230 * 0.04 * 0.04 = 37 % of a deflection. At 0.1 s it would be
// 230 %, and the swing would grow.
constexpr float LongestStep = 0.04f;

} // namespace

void Sway::Apply(std::span<const Bone> bones, std::span<BoneMove> moves, std::span<const Transform2D> before,
                 float seconds)
{
    m_swings.resize(bones.size());
    m_carriers.resize(bones.size());
    for (size_t i = 0; i < bones.size(); ++i) {
        const Bone& bone = bones[i];
        m_carriers[i] = moves[i].turn;
        if (bone.parent < 0)
            continue;
        m_carriers[i] += m_carriers[bone.parent] - (bone.hangs ? moves[bone.parent].turn : 0);
        if (bone.sway.most <= 0)
            continue;
        Swing& swing = m_swings[i];
        const Vec2 pivot = before[bone.parent].Apply(bone.pivot);
        if (seconds > 0 && m_isMoving)
            Follow(swing, bone, m_carriers[i], pivot, std::min(seconds, LongestStep));
        swing.carrier = m_carriers[i];
        swing.pivot = pivot;
        moves[i].turn += swing.turn;
    }
    m_isMoving = true;
}

void Sway::Follow(Swing& swing, const Bone& bone, float carrier, Vec2 pivot, float seconds) const
{
    const Bone::Looseness& sway = bone.sway;
    const Vec2 way = (pivot - swing.pivot) * (1 / seconds);
    const float wind = way.x * sway.wind.x + way.y * sway.wind.y;
    // With `most` = 30, a wind of 30 gives a rest of 15 and a wind of 270 gives 27.
    const float rest = wind * sway.most / (sway.most + std::abs(wind)); // a storm bends it no further
    swing.turn -= std::remainder(carrier - swing.carrier, 360.0f) * sway.lag;
    swing.speed += ((rest - swing.turn) * Pull - swing.speed * Friction) * seconds;
    swing.turn = std::clamp(swing.turn + swing.speed * seconds, -sway.most, sway.most);
}

} // namespace lantern
