#include "engine/motion/SpringBones.h"

#include "engine/motion/Rig.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

constexpr float Pull = 230;    // back to rest: about two and a half swings a second
constexpr float Friction = 11; // of which two or three can be seen
constexpr float LongestStep = 0.04f;

} // namespace

void SpringBones::Apply(std::span<const Bone> bones, std::span<BonePose> poses, std::span<const Transform2D> before,
                        float seconds)
{
    m_states.resize(bones.size());
    m_carriers.resize(bones.size());
    for (size_t i = 0; i < bones.size(); ++i) {
        const Bone& bone = bones[i];
        m_carriers[i] = poses[i].rotation;
        if (bone.parent < 0)
            continue;
        m_carriers[i] += m_carriers[bone.parent] - (bone.keepsRotation ? poses[bone.parent].rotation : 0);
        if (bone.spring.most <= 0)
            continue;
        SpringState& state = m_states[i];
        const Vec2 pivot = before[bone.parent].Apply(bone.pivot);
        if (seconds > 0 && m_isMoving)
            Follow(state, bone, m_carriers[i], pivot, std::min(seconds, LongestStep));
        state.carrier = m_carriers[i];
        state.pivot = pivot;
        poses[i].rotation += state.turn;
    }
    m_isMoving = true;
}

void SpringBones::Follow(SpringState& state, const Bone& bone, float carrier, Vec2 pivot, float seconds) const
{
    const Bone::BoneSpring& spring = bone.spring;
    const Vec2 way = (pivot - state.pivot) * (1 / seconds);
    const float wind = way.x * spring.wind.x + way.y * spring.wind.y;
    const float rest = wind * spring.most / (spring.most + std::abs(wind)); // a storm bends it no further
    state.turn -= std::remainder(carrier - state.carrier, 360.0f) * spring.lag;
    state.speed += ((rest - state.turn) * Pull - state.speed * Friction) * seconds;
    state.turn = std::clamp(state.turn + state.speed * seconds, -spring.most, spring.most);
}

} // namespace lantern
