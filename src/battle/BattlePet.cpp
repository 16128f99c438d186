/*
 * Moves the pet in fixed steps and keeps its last two positions, so that drawing can interpolate
 * between them. Tick does nothing until Reset has found a pet. When the leader gets too far away,
 * the pet runs towards a random point near it; once close enough, it stands idle.
 */
#include "battle/BattlePet.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTeam.h"
#include "battle/ModelInfo.h"
#include "core/constants/Battle.h"
#include "tables/TableManager.h"

namespace lantern {

namespace {
constexpr float Speed = GameConstants::PlayerMoveSpeed - 1;
constexpr float FollowDistance = 1.5f;
} // namespace

void BattlePet::Reset(bool bSnap)
{
    // Clears the id first, so that a failed lookup leaves no pet and Tick returns early.
    Unload();
    BattleModeManager& battle = m_team.GetBattle();
    const PetData* pet =
        Tables().GetPetRows().Find(battle.GetHost().GetPetId(m_team.GetSide(), battle.GetBattleType()));
    if (!pet) // none, or an invalid id from another player's client
        return;
    m_petId = pet->GetId();
    m_animator.Reset(GetModelInfo(pet->GetModelName()));
    if (bSnap)
        SnapToLeader();
}

void BattlePet::Unload()
{
    m_petId = 0;
}

void BattlePet::SnapToLeader()
{
    PickOffset();
    const BattleUnit& leader = m_team.GetLeader();
    // Sets both positions, else interpolation would show the pet sliding in from its old place.
    m_position = m_lastPosition = leader.GetPosition() + m_offset;
    m_forward = leader.GetForward();
}

void BattlePet::PickOffset()
{
    Random& random = m_team.GetBattle().GetContext().cosmeticRandom;
    // With both parts at most 1, the offset is no longer than about 1.41. That is below
    // FollowDistance, so a pet heading for its goal comes within reach and stops.
    m_offset.x = -random.NextFloat(0.5f, 1);
    m_offset.z = random.NextFloat(0.5f, 1);
}

void BattlePet::Tick()
{
    const BattleUnit& leader = m_team.GetLeader();
    if (m_petId <= 0 || !leader.IsSpawned())
        return;
    m_lastPosition = m_position;
    const bool bRuns = m_animator.GetState() == AnimState::RUN;
    if ((leader.GetPosition() - m_position).Length() > FollowDistance) {
        if (!bRuns) {
            PickOffset();
            m_animator.Play(AnimState::RUN);
        }
        // In front of the leader, in both directions.
        const Vec3 goal = leader.GetPosition() + m_offset * (leader.FacesRight() ? -1.0f : 1.0f);
        const Vec3 delta{goal.x - m_position.x, 0, goal.z - m_position.z};
        // At distance 0 there is no direction to compute, so the last one stays.
        if (const float distance = delta.Length(); distance > 0)
            m_forward = delta * (1 / distance);
        m_position += m_forward * (Speed * BattleContext::StepSeconds);
    } else if (bRuns) {
        m_animator.Play(AnimState::IDLE);
    }
    m_animator.Tick();
}

Vec3 BattlePet::GetPosition(float fraction) const
{
    return m_lastPosition + (m_position - m_lastPosition) * fraction;
}

} // namespace lantern
