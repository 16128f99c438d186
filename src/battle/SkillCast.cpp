#include "battle/SkillCast.h"

#include "battle/BattleContext.h"
#include "battle/BattleModeManager.h"
#include "battle/BattleObserver.h"
#include "battle/BattleUnit.h"
#include "tables/TableManager.h"

namespace lantern {

namespace {
constexpr float Step = BattleContext::StepSeconds;
constexpr float AreaMargin = 0.5f; // markers are drawn larger than the area of effect
constexpr float RayMargin = 1.5f;
constexpr float MarkerLift = 0.01f; // height difference of overlapping markers
constexpr int RandomMarkerCount = 5;
constexpr int TargetMarkerCount = 4;
constexpr float TargetMarkerRange = 3.5f;

Vec3 TurnRight(const Vec3& forward)
{
    return {forward.z, 0, -forward.x};
}
} // namespace

const UnitSkillSlot& SkillCast::GetSkill() const
{
    return m_unit.GetSkill(m_eState);
}

void SkillCast::Start(AnimState state)
{
    m_eState = state;
    m_time = 0;
    m_hitCount = 0;
    m_markers.clear();
    m_markerAlpha = 0;
    if (const BattleUnit* target = m_unit.GetTarget())
        m_unit.LookAt(target->GetPosition());

    const UnitSkillSlot& skill = GetSkill();
    if (skill.GetFirstRow().IsShowRange())
        PlaceMarkers(skill.GetFirstRow());
    ShowEffects();
    if (state != AnimState::SKILL1)
        m_unit.GetObserver().OnSkill(m_unit, skill.GetSkillId());
    m_unit.GetSkills()[ToInt(state) - ToInt(AnimState::SKILL1)].StartCooldown();
}

void SkillCast::End()
{
    m_eState = AnimState::NONE;
    m_markers.clear();
}

void SkillCast::Tick()
{
    if (m_eState == AnimState::NONE || m_unit.IsDead() || !m_unit.IsSpawned())
        return;
    m_time += Step;
    const SkillSlotTiming& timing = GetSkill().GetTiming();
    const int hits = static_cast<int>(timing.hitTimes.size());
    const bool bShowMarkers = m_hitCount == 0 && hits > 0 && IsAnimating();
    m_markerAlpha = bShowMarkers ? m_time / timing.hitTimes.front() * 0.7f + 0.2f : 0;
    if (m_hitCount < hits && m_time >= timing.hitTimes[m_hitCount]) {
        m_markerAlpha = 0;
        ++m_hitCount;
        m_unit.GetBattle().GetSkillExecutor().ExecuteHit(m_unit, GetSkill(), m_hitCount);
    }
    if (m_time >= timing.endTime)
        End();
}

bool SkillCast::IsAnimating() const
{
    return m_eState != AnimState::NONE && m_unit.GetState() == m_eState;
}

void SkillCast::PlaceMarkers(const SkillRow& row)
{
    using enum SkillTargetType;
    const BattleUnit* target = m_unit.GetTarget();
    const Vec3 targetPosition = target ? target->GetPosition() : m_unit.GetPosition();
    const Vec3 forward = m_unit.GetForward();
    Random& random = m_unit.GetContext().random;
    switch (row.GetTarget()) {
    case ENEMY_RANGE:
        return AddArea(row, {targetPosition.x, 0, targetPosition.z});
    case MY_RANGE:
        return AddArea(row, m_unit.GetPosition() + forward * row.GetRangePoint());
    case RANDOM_RANGE:
        for (int i = 0; i < RandomMarkerCount; ++i) {
            const float x = random.NextFloat(-7, 7);
            AddArea(row, {x, MarkerLift * i, random.NextFloat(-7, -1)});
        }
        return;
    case ENEMY_RANDOM_RANGE:
        for (int i = 0; i < TargetMarkerCount; ++i) {
            const float x = targetPosition.x + random.NextFloat(-TargetMarkerRange, TargetMarkerRange);
            AddArea(row,
                    {x, MarkerLift * i, targetPosition.z + random.NextFloat(-TargetMarkerRange, TargetMarkerRange)});
        }
        return;
    case RAY:
        return AddRay(row, forward);
    case RAY4:
        for (const Vec3& direction : {forward, TurnRight(forward), forward * -1, TurnRight(forward) * -1})
            AddRay(row, direction);
        return;
    default:
        return;
    }
}

void SkillCast::AddArea(const SkillRow& row, const Vec3& position)
{
    const float width = 2 * row.GetRange() + AreaMargin;
    m_markers.push_back({position, m_unit.GetForward(), position, width, width, false});
}

void SkillCast::AddRay(const SkillRow& row, const Vec3& forward)
{
    const Vec3 start = m_unit.GetPosition() + forward * row.GetRangePoint();
    const float width = 2 * row.GetRange() + RayMargin;
    const float length = row.GetRayDistance();
    m_markers.push_back({start, forward, start + forward * (0.5f * length), width, length + width, true});
}

// Shows the skill's effects of the hero or its costume.
void SkillCast::ShowEffects()
{
    const std::vector<SkillSlotType>* types = &m_unit.GetRow().GetSkillTypes();
    for (const CostumeRow& costume : Tables().GetCostumeRows().Find(m_unit.GetCharId()))
        if (costume.GetId() == m_unit.GetCostumeId())
            types = &costume.GetSkillTypes();
    const std::size_t slot = ToInt(m_eState) - ToInt(AnimState::SKILL1);
    if (slot >= types->size())
        return;

    const SkillSlotType& type = (*types)[slot];
    BattleObserver& observer = m_unit.GetObserver();
    if (!type.ownEffect.empty())
        observer.OnEffect(m_unit, type.ownEffect);
    if (type.effect.empty())
        return;
    const BattleUnit* target = m_unit.GetTarget();
    switch (type.castType) {
    case SkillCastType::MY:
        return observer.OnEffect(m_unit, type.effect);
    case SkillCastType::PROJECTILE:
        return target ? observer.OnProjectile(m_unit, *target, type.effect) : void();
    case SkillCastType::TARGET:
        return target ? observer.OnEffect(*target, type.effect, &m_unit) : void();
    case SkillCastType::RANGE:
        for (const SkillMarker& marker : m_markers)
            observer.OnAreaEffect(marker, type.effect);
        return;
    default:
        return;
    }
}

} // namespace lantern
