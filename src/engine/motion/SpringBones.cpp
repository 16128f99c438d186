/*
 * Lets springy bones trail behind an animated pose. Apply walks the bones once and sums the clip's
 * rotation over the parents; Simulate turns the change since the last call into a deflection,
 * which is added to the pose. Parents must come before their children, and state is kept by bone
 * index, so one instance belongs to one skeleton.
 */
#include "engine/motion/SpringBones.h"

#include "engine/motion/Rig.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

constexpr float Stiffness = 230; // about two and a half swings a second
constexpr float Damping = 11;    // after two or three of them they are no longer seen
constexpr float MaxStepSeconds = 0.04f;

} // namespace

void SpringBones::Apply(std::span<const Bone> bones, std::span<BonePose> poses, std::span<const Transform2D> last,
                        float seconds)
{
    m_states.resize(bones.size());
    m_rotations.resize(bones.size());
    for (size_t i = 0; i < bones.size(); ++i) {
        const Bone& bone = bones[i];
        m_rotations[i] = poses[i].rotation;
        if (bone.parent < 0)
            continue;
        m_rotations[i] += m_rotations[bone.parent] - (bone.keepsRotation ? poses[bone.parent].rotation : 0);
        if (bone.spring.maxDeflection <= 0)
            continue;
        SpringState& state = m_states[i];
        const Vec2 pivot = last[bone.parent].Apply(bone.pivot);
        // The first call only records rotation and pivot, as there is nothing to compare them
        // with. Zero seconds would divide by zero in Simulate.
        if (seconds > 0 && m_hasLast)
            Simulate(state, bone, m_rotations[i], pivot, std::min(seconds, MaxStepSeconds));
        state.rotation = m_rotations[i];
        state.pivot = pivot;
        poses[i].rotation += state.deflection;
    }
    m_hasLast = true;
}

void SpringBones::Simulate(SpringState& state, const Bone& bone, float rotation, Vec2 pivot, float seconds)
{
    const Bone::BoneSpring& spring = bone.spring;
    const Vec2 speed = (pivot - state.pivot) * (1 / seconds);
    const float wind = speed.x * spring.wind.x + speed.y * spring.wind.y;
    const float rest = wind * spring.maxDeflection / (spring.maxDeflection + std::abs(wind)); // approaches the limit
    // Takes the short way round: from 170 to -170 degrees is a turn of 20, so a lag of 0.5 leaves
    // the bone 10 behind.
    state.deflection -= std::remainder(rotation - state.rotation, 360.0f) * spring.lag;
    state.speed += ((rest - state.deflection) * Stiffness - state.speed * Damping) * seconds;
    state.deflection =
        std::clamp(state.deflection + state.speed * seconds, -spring.maxDeflection, spring.maxDeflection);
}

} // namespace lantern
