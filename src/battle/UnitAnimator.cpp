#include "battle/UnitAnimator.h"

#include "battle/BattleContext.h"
#include "battle/ModelInfo.h"

#include <cmath>

namespace lantern {

namespace {
constexpr float IdleDelay = 0.1f;
constexpr float SkillSpeed = 2;
} // namespace

void UnitAnimator::Reset(const ModelInfo& model)
{
    m_model = &model;
    m_eState = AnimState::IDLE;
    m_elapsed = 0;
    StartClip(AnimState::IDLE, 0);
}

bool UnitAnimator::Play(AnimState state, int variant)
{
    if (m_eState == AnimState::WIN || m_eState == AnimState::DIE)
        return false;
    if (state == AnimState::DAMAGE && IsSkillState(m_eState))
        return false;

    const bool bDelayed = state == AnimState::IDLE && (m_eState == AnimState::RUN || IsSkillState(m_eState));
    m_eState = state;
    m_elapsed = 0;
    if (bDelayed)
        m_idleDelay = IdleDelay;
    else
        StartClip(state, variant);
    return true;
}

void UnitAnimator::Tick()
{
    constexpr float step = BattleContext::StepSeconds;
    m_elapsed += step;
    if (m_idleDelay > 0 && (m_idleDelay -= step) <= 0)
        return StartClip(AnimState::IDLE, 0);

    m_clip.time += step * m_speed;
    if (m_clip.time < m_clip.length)
        return;
    m_clip.time = m_bLoop ? std::fmod(m_clip.time, m_clip.length) : m_clip.length;
}

void UnitAnimator::StartClip(AnimState state, int variant)
{
    m_clip = {state, variant, 0, m_model->clipSeconds[state]};
    m_bLoop = state == AnimState::IDLE || state == AnimState::RUN;
    m_speed = state >= AnimState::SKILL1 && state <= AnimState::SKILL3 ? SkillSpeed : 1;
    m_idleDelay = 0;
}

} // namespace lantern
