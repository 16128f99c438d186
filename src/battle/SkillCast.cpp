#include "battle/SkillCast.h"

#include "battle/BattleContext.h"
#include "battle/BattleModeManager.h"
#include "battle/BattleObserver.h"
#include "battle/BattleUnit.h"
#include "tables/TableManager.h"

namespace lantern {

namespace {
constexpr float Step = BattleContext::StepSeconds;
constexpr float AreaEdge = 0.5f; // markers are drawn a little larger than what they mark
constexpr float RayEdge = 1.5f;
constexpr float MarkerLift = 0.01f; // above each other, in the order in which they came
constexpr int OwnMarkers = 5;
constexpr int EnemyMarkers = 4;
constexpr float EnemyMarkerReach = 3.5f;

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
    if (m_hitCount == 0 && hits > 0)
        m_markerAlpha = m_time / timing.hitTimes.front() * 0.7f + 0.2f;
    if (m_hitCount < hits && m_time >= timing.hitTimes[m_hitCount]) {
        m_markerAlpha = 0;
        ++m_hitCount;
        m_unit.GetBattle().GetSkillExecutor().ExecuteHit(m_unit, GetSkill(), m_hitCount);
    }
    if (m_time >= timing.endTime)
        m_eState = AnimState::NONE;
}

void SkillCast::PlaceMarkers(const SkillRow& row)
{
    using enum SkillTargetType;
    m_markers.clear();
    const BattleUnit* target = m_unit.GetTarget();
    const Vec3 there = target ? target->GetPosition() : m_unit.GetPosition();
    const Vec3 forward = m_unit.GetForward();
    Random& random = m_unit.GetContext().random;
    switch (row.GetTarget()) {
    case ENEMY_RANGE:
        return AddArea(row, {there.x, 0, there.z});
    case MY_RANGE:
        return AddArea(row, m_unit.GetPosition() + forward * row.GetRangePoint());
    case RANDOM_RANGE:
        for (int i = 0; i < OwnMarkers; ++i) {
            const float x = random.NextFloat(-7, 7);
            AddArea(row, {x, MarkerLift * i, random.NextFloat(-7, -1)});
        }
        return;
    case ENEMY_RANDOM_RANGE:
        for (int i = 0; i < EnemyMarkers; ++i) {
            const float x = there.x + random.NextFloat(-EnemyMarkerReach, EnemyMarkerReach);
            AddArea(row, {x, MarkerLift * i, there.z + random.NextFloat(-EnemyMarkerReach, EnemyMarkerReach)});
        }
        return;
    case RAY:
        return AddRay(row, forward);
    case RAY4:
        for (const Vec3& way : {forward, TurnRight(forward), forward * -1, TurnRight(forward) * -1})
            AddRay(row, way);
        return;
    default:
        return;
    }
}

void SkillCast::AddArea(const SkillRow& row, const Vec3& place)
{
    const float width = 2 * row.GetRange() + AreaEdge;
    m_markers.push_back({place, m_unit.GetForward(), place, width, width, false});
}

void SkillCast::AddRay(const SkillRow& row, const Vec3& forward)
{
    const Vec3 start = m_unit.GetPosition() + forward * row.GetRangePoint();
    const float width = 2 * row.GetRange() + RayEdge;
    const float length = row.GetRayDistance();
    m_markers.push_back({start, forward, start + forward * (0.5f * length), width, length + width, true});
}

// What the hero or the costume shows for this skill.
void SkillCast::ShowEffects()
{
    const std::vector<SkillSlotType>* looks = &m_unit.GetRow().GetSkillTypes();
    for (const CostumeRow& costume : Tables().GetCostumeRows().Find(m_unit.GetCharId()))
        if (costume.GetId() == m_unit.GetCostumeId())
            looks = &costume.GetSkillTypes();
    const std::size_t place = ToInt(m_eState) - ToInt(AnimState::SKILL1);
    if (place >= looks->size())
        return;

    const SkillSlotType& look = (*looks)[place];
    BattleObserver& observer = m_unit.GetObserver();
    if (!look.ownEffect.empty())
        observer.OnEffect(m_unit, look.ownEffect);
    if (look.effect.empty())
        return;
    const BattleUnit* target = m_unit.GetTarget();
    switch (look.castType) {
    case SkillCastType::MY:
        return observer.OnEffect(m_unit, look.effect);
    case SkillCastType::PROJECTILE:
        return target ? observer.OnProjectile(m_unit, *target, look.effect) : void();
    case SkillCastType::TARGET:
        return target ? observer.OnEffect(*target, look.effect, &m_unit) : void();
    case SkillCastType::RANGE:
        for (const SkillMarker& marker : m_markers)
            observer.OnAreaEffect(marker, look.effect);
        return;
    default:
        return;
    }
}

} // namespace lantern
