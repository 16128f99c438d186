#include "battle/UnitAI.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTeam.h"
#include "battle/BattleTypeInfo.h"
#include "battle/BattleUnit.h"
#include "core/constants/Battle.h"
#include "core/constants/Party.h"

#include <algorithm>

namespace lantern {

namespace {
using namespace GameConstants;

constexpr float Step = BattleContext::StepSeconds;
constexpr float FormationTolerance = 0.1f; // farther units return to their position in the formation
constexpr float CatchUpFactor = 1.3f;      // their speed
constexpr float RetargetInterval = 1;      // for heroes that can't reach their target
constexpr float RetargetDistance = 2;      // beyond their attack range

// The field of the tap hunt is a trapezoid, narrow in front and wide behind.
constexpr float TouchDepth = 9;
constexpr float TouchWidth = 5;
constexpr float TouchGradient = 0.2f;
} // namespace

void UnitAI::Reset()
{
    m_retargetTimer = m_wanderTimer = m_pauseTimer = 0;
}

void UnitAI::Tick()
{
    const bool bHero = m_unit.GetSide() == TeamSide::PLAYER;
    const Vec3 offset = bHero ? GetFormationOffset() : Vec3{};
    ClampToField(offset);

    if (bHero && m_unit.CanAct()) {
        const Vec2 joystick = m_unit.GetContext().joystick;
        if (joystick != Vec2{})
            return FollowJoystick(joystick, offset);
        if (UseSkill())
            return;
    }
    if (m_unit.GetState() > AnimState::DAMAGE)
        return;

    switch (bHero ? EnemyBehaviour::Fight : GetBattleTypeInfo(m_unit.GetBattleType()).behaviour.kind) {
    case EnemyBehaviour::Fight:
        return Fight(offset);
    case EnemyBehaviour::Wander:
        return Wander();
    case EnemyBehaviour::Stand:
        return;
    }
}

Vec3 UnitAI::GetFormationOffset() const
{
    const int leaderSlot = m_unit.GetTeam().GetLeader().GetSlot();
    const Vec3 offset = FormationPositions[m_unit.GetSlot()] - FormationPositions[leaderSlot];
    return m_unit.FacesRight() ? offset : offset * -1;
}

void UnitAI::ClampToField(const Vec3& offset)
{
    Vec3 position = m_unit.GetPosition();
    if (m_unit.GetBattle().GetBattleType() == BattleType::TOUCH_DUNGEON) {
        const float width = TouchWidth + TouchGradient * position.z;
        position.x = std::clamp(position.x, -width, width);
        position.z = std::clamp(position.z, -TouchDepth, TouchDepth);
    } else {
        const auto clamp = [](float value, float shift) {
            return std::clamp(value, std::max(shift, 0.0f) - FieldHalfSize, std::min(shift, 0.0f) + FieldHalfSize);
        };
        position.x = clamp(position.x, offset.x);
        position.z = clamp(position.z, offset.z);
    }
    m_unit.MoveTo(position);
}

// The leader moves in the joystick's direction, the others keep their position in the formation.
void UnitAI::FollowJoystick(Vec2 direction, const Vec3& offset)
{
    direction = direction * (1 / direction.Length());
    const Vec3 forward{direction.x, 0, direction.y};
    const BattleUnit& leader = m_unit.GetTeam().GetLeader();
    const Vec3 goal = leader.GetPosition() + offset;
    if (&m_unit == &leader || (goal - m_unit.GetPosition()).Length() <= FormationTolerance) {
        m_unit.MoveTo(m_unit.GetPosition() + forward * (GetSpeed() * Step));
    } else {
        m_unit.LookAt(goal);
        m_unit.MoveForward(GetSpeed() * CatchUpFactor * Step);
    }
    m_unit.SetForward(forward);
    Run();
    m_unit.ClearTarget();
    m_unit.GetBattle().GetHost().CountEvent(BattleEvent::PartySteered);
}

bool UnitAI::UseSkill()
{
    for (int index = 1; index < static_cast<int>(m_unit.GetSkills().size()); ++index)
        if (TryUseSkill(index))
            return true;
    return false;
}

bool UnitAI::TryUseSkill(int index)
{
    const UnitSkillSlot& skill = m_unit.GetSkills()[index];
    if (!skill.IsReady() || skill.IsPassive() || m_unit.HasBuff(SkillEffectType::ACTION_SILENCE))
        return false;
    const BattleUnit* target = m_unit.FindTarget();
    if (!target || m_unit.DistanceTo(*target) > skill.GetFirstRow().GetDistance())
        return false;
    m_unit.SetState(static_cast<AnimState>(ToInt(AnimState::SKILL1) + index));
    if (m_unit.GetSide() == TeamSide::PLAYER)
        m_unit.GetBattle().GetHost().CountEvent(BattleEvent::SkillUsed);
    return true;
}

void UnitAI::Wander()
{
    m_wanderTimer -= Step;
    m_pauseTimer -= Step;
    Random& random = m_unit.GetContext().random;
    if (m_wanderTimer <= 0 && m_pauseTimer <= 0) {
        if (random.NextFloat(0, 10) < 7 && m_unit.GetState() == AnimState::RUN) {
            m_pauseTimer = random.NextFloat(0.8f, 2);
        } else {
            const bool bTouch = m_unit.GetBattle().GetBattleType() == BattleType::TOUCH_DUNGEON;
            const float width = bTouch ? 4 : 14;
            const float depth = bTouch ? 6 : 14;
            const float x = random.NextFloat(-width, width);
            m_unit.LookAt({x, 0, random.NextFloat(-depth, depth)});
            m_wanderTimer = random.NextFloat(1, 5);
        }
    }
    if (m_wanderTimer > 0) {
        Run();
        m_unit.MoveForward(GetSpeed() * Step);
    } else if (m_unit.GetState() != AnimState::IDLE) {
        m_unit.SetState(AnimState::IDLE);
    }
}

void UnitAI::Fight(const Vec3& offset)
{
    BattleUnit* target = m_unit.FindTarget();
    if (target && !m_unit.GetSkills().empty()) {
        if (m_unit.GetSide() == TeamSide::ENEMY && UseSkill())
            return;
        const UnitSkillSlot& basicAttack = m_unit.GetSkills().front();
        const float range = basicAttack.GetFirstRow().GetDistance();
        const float distance = m_unit.DistanceTo(*target);
        if (distance > range) {
            m_retargetTimer += Step;
            if (m_retargetTimer > RetargetInterval) {
                m_retargetTimer = 0;
                if (m_unit.GetSide() == TeamSide::PLAYER && distance >= range + RetargetDistance) {
                    m_unit.ClearTarget();
                    target = m_unit.FindTarget();
                }
            }
            Run();
            // Heroes approach from their side of the formation, so that they don't overlap.
            if (target)
                m_unit.LookAt(target->GetPosition() + Vec3{0.05f * offset.x, 0, 0.2f * offset.z});
            m_unit.MoveForward(GetSpeed() * Step);
            return;
        }
        if (basicAttack.IsReady())
            return m_unit.SetState(AnimState::SKILL1);
    }
    if (m_unit.GetState() == AnimState::RUN)
        m_unit.SetState(AnimState::IDLE);
}

void UnitAI::Run()
{
    if (m_unit.GetState() != AnimState::RUN)
        m_unit.SetState(AnimState::RUN);
}

float UnitAI::GetSpeed() const
{
    return m_unit.GetSide() == TeamSide::PLAYER ? PlayerMoveSpeed
                                                : GetBattleTypeInfo(m_unit.GetBattleType()).behaviour.speed;
}

} // namespace lantern
