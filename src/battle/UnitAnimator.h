// Animation state of a unit: what it does, and the current clip with its time. It is part of the simulation, so that a
// death lasts as long without a window; the display only reads it.
#pragma once

#include "core/BattleTypes.h"

namespace lantern {

struct ModelInfo;

struct UnitClip
{
    AnimState state = AnimState::IDLE;
    int variant = 0; // of several clips for the same state; see GetClipName
    float time = 0;  // seconds into the clip, in a loop those of its current round
    float length = 1;
};

class UnitAnimator
{
public:
    void Reset(const ModelInfo& model); // stands, whatever came before

    // False when the current state can't be interrupted: victory and death last until Reset, and a hit doesn't
    // interrupt skills.
    bool Play(AnimState state, int variant = 0);
    void Tick();

    AnimState GetState() const { return m_eState; }
    const UnitClip& GetClip() const { return m_clip; }
    float GetElapsed() const { return m_elapsed; }                    // seconds in the current state
    float GetProgress() const { return m_clip.time / m_clip.length; } // of the current clip; 1 at its end

private:
    void StartClip(AnimState state, int variant);

    const ModelInfo* m_model = nullptr;
    AnimState m_eState = AnimState::IDLE;
    float m_elapsed = 0;
    UnitClip m_clip;
    float m_speed = 1;
    bool m_bLoop = true;
    float m_idleDelay = 0; // the clip goes on that long before the unit is seen to stand
};

constexpr bool IsSkillState(AnimState state)
{
    return state >= AnimState::SKILL1 && state <= AnimState::SKILL5;
}

} // namespace lantern
