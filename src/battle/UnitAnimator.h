// Animation state machine of a unit, with the current clip and its time. It belongs to the simulation, because skills
// and deaths depend on clip lengths; the display only reads it.
#pragma once

#include "core/BattleTypes.h"

namespace lantern {

struct ModelInfo;

struct UnitClip
{
    AnimState state = AnimState::IDLE;
    int variant = 0; // see GetClipName
    float time = 0;  // in seconds, within the current loop
    float length = 1;
};

class UnitAnimator
{
public:
    void Reset(const ModelInfo& model); // to idle, from any state

    // False if the current state can't be interrupted: WIN and DIE last until Reset, and DAMAGE doesn't interrupt
    // skills.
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
    float m_idleDelay = 0; // seconds until the idle clip replaces the previous one
};

constexpr bool IsSkillState(AnimState state)
{
    return state >= AnimState::SKILL1 && state <= AnimState::SKILL5;
}

} // namespace lantern
