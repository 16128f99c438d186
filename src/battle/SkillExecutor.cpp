#include "battle/SkillExecutor.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleObserver.h"
#include "battle/BattleTeam.h"
#include "battle/BattleUnit.h"
#include "battle/ModelInfo.h"
#include "battle/SkillEffectInfo.h"
#include "core/TextId.h"
#include "tables/HeroRows.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
using enum SkillEffectType;

constexpr double Percent = 0.01f; // in single precision, like all values of buffs
constexpr int DamageResistantHero = 40422;
constexpr int MaxConvertedBuffs = 10; // by one hit, into damage over time

// The living unit with the lowest HP ratio; `fallback` if none is alive.
BattleUnit* FindLowestHp(BattleTeam& team, BattleUnit* fallback)
{
    double lowest = 100;
    for (BattleUnit& unit : team)
        if (unit.IsFighting() && unit.GetHpRatio() < lowest) {
            lowest = unit.GetHpRatio();
            fallback = &unit;
        }
    return fallback;
}

// Slab test: clips a ray's interval [enter, leave] to the slab around `centre`; false if the interval is empty.
bool ClipToSlab(float start, float direction, float centre, float half, float& enter, float& leave)
{
    const float distance = centre - start;
    if (direction == 0)
        return std::abs(distance) <= half;
    const float first = (distance - half) / direction;
    const float last = (distance + half) / direction;
    enter = std::max(enter, std::min(first, last));
    leave = std::min(leave, std::max(first, last));
    return enter <= leave;
}

DamageTextColor PickColor(const BattleUnit& target, const SkillRow& row, DamageTextType type)
{
    using enum DamageTextColor;
    const SkillTargetType aim = row.GetTarget();
    if (aim >= SkillTargetType::MY && aim <= SkillTargetType::MY_HP_LOW_DEBUFF)
        return BLUE;
    if (row.GetBuffCategory() != BuffCategory::NONE)
        return row.GetBuffCategory() == BuffCategory::BUFF ? BLUE : RED;
    const bool bOwn = target.GetSide() == TeamSide::PLAYER;
    if (type == DamageTextType::CRI)
        return bOwn ? RED_PLAYER : RED;
    if (type == DamageTextType::DODGE)
        return bOwn ? YELLOW_PLAYER : YELLOW;
    return bOwn ? ORANGE_PLAYER : ORANGE;
}
} // namespace

void SkillExecutor::ExecuteHit(BattleUnit& caster, const UnitSkillSlot& skill, int hit)
{
    const std::vector<SkillRow>& rows = skill.GetRows();
    const int lastHit = static_cast<int>(skill.GetTiming().hitTimes.size());
    if (const float weight = skill.GetFirstRow().GetCameraShake(); weight > 0)
        caster.GetObserver().OnCameraShake(weight);
    for (const SkillRow& row : rows) {
        if (row.GetInvokeType() == SkillInvokeType::LAST && hit != lastHit)
            continue;
        if (row.GetRate() < caster.GetContext().random.NextFloat(0, 100))
            continue;
        FindTargets(caster, row);
        for (BattleUnit* target : m_targets) {
            EffectHit hit{caster, *target, rows, row};
            const double amount = Apply(hit);
            if (row.GetBuffCategory() != BuffCategory::NONE)
                ApplyBuff(hit, amount);
            if (row.GetTextFormat() == SkillTextFormat::VALUE)
                ShowAmount(hit, row.GetSkillType() == BUFF_SHIELD ? row.GetValue() : amount);
        }
    }
}

// --- targets ---

void SkillExecutor::AddTarget(BattleUnit& unit)
{
    if (std::ranges::find(m_targets, &unit) == m_targets.end())
        m_targets.push_back(&unit);
}

void SkillExecutor::AddInRadius(BattleTeam& team, const Vec3& centre, float radius)
{
    for (BattleUnit& unit : team)
        if (unit.IsFighting() && (unit.GetPosition() - centre).Length() <= radius)
            AddTarget(unit);
}

// Adds all units that a box with the skill's range touches on its way along the ray.
void SkillExecutor::AddOnRay(BattleTeam& team, const SkillRow& row, const Vec3& start, const Vec3& forward)
{
    for (BattleUnit& unit : team) {
        if (!unit.IsFighting())
            continue;
        const float half = row.GetRange() + unit.GetModel().width * unit.GetScale() / 2;
        const Vec3& position = unit.GetPosition();
        float enter = 0;
        float leave = row.GetRayDistance();
        if (ClipToSlab(start.x, forward.x, position.x, half, enter, leave) &&
            ClipToSlab(start.z, forward.z, position.z, half, enter, leave))
            AddTarget(unit);
    }
}

void SkillExecutor::FindTargets(BattleUnit& caster, const SkillRow& row)
{
    using enum SkillTargetType;
    m_targets.clear();
    BattleTeam& allies = caster.GetTeam();
    BattleTeam& enemies = allies.GetOpponent();
    BattleUnit* target = caster.GetTarget();
    const SkillCast& cast = caster.GetCast();
    // Once the animation is interrupted, areas follow the units. Only random ones stay as marked.
    const auto markers = row.IsShowRange() && cast.IsAnimating() ? cast.GetMarkers() : std::span<const SkillMarker>();
    const Vec3 forward = caster.GetForward();
    const Vec3 ahead = caster.GetPosition() + forward * row.GetRangePoint();

    switch (row.GetTarget()) {
    case MY:
        return m_targets.push_back(&caster);
    case MY_ALL:
        for (BattleUnit& unit : allies)
            if (unit.IsFighting())
                m_targets.push_back(&unit);
        return;
    case MY_HP_LOW:
        return m_targets.push_back(FindLowestHp(allies, &caster));
    case ENEMY:
        if (target)
            m_targets.push_back(target);
        return;
    case ENEMY_HP_LOW:
        if (target)
            m_targets.push_back(FindLowestHp(enemies, target));
        return;
    case ENEMY_RANGE:
        if (target && target->IsSpawned())
            AddInRadius(enemies, markers.empty() ? target->GetPosition() : markers.front().position, row.GetRange());
        return;
    case MY_RANGE:
        return AddInRadius(enemies, markers.empty() ? ahead : markers.front().position, row.GetRange());
    case RAY:
        return AddOnRay(enemies, row, markers.empty() ? ahead : markers.front().position, forward);
    case RAY4:
        for (std::size_t i = 0; i < 4; ++i) {
            const Vec3 axis = i % 2 == 0 ? forward : Vec3{forward.z, 0, -forward.x};
            const Vec3 direction = i < 2 ? axis : axis * -1;
            const Vec3 start = caster.GetPosition() + direction * row.GetRangePoint();
            AddOnRay(enemies, row, i < markers.size() ? markers[i].position : start, direction);
        }
        return;
    case RANDOM_RANGE:
    case ENEMY_RANDOM_RANGE:
        for (const SkillMarker& marker : cast.GetMarkers())
            AddInRadius(enemies, marker.position, row.GetRange());
        return;
    default:
        return;
    }
}

// --- effects ---

double SkillExecutor::Apply(EffectHit& hit)
{
    BattleUnit& target = hit.target;
    BattleObserver& observer = target.GetObserver();
    const SkillEffectType type = hit.row.GetSkillType();
    const double value = hit.row.GetValue();
    switch (type) {
    case ACTION_ATTACK_DAMAGE:
        return DealDamage(hit);
    case BUFF_HEAL: {
        const double factor = hit.caster.GetKind() == UnitKind::TOWER_CHAR_BOSS ? 0.3 : 1;
        const double heal = std::round(target.GetStat(StatType::HP) * value * 0.01) * factor;
        target.ChangeHp(heal);
        observer.OnEffect(target, "Heal");
        return heal;
    }
    case BUFF_SHIELD:
        return std::round(target.GetStat(StatType::HP) * value * 0.01);
    case BUFF_SHIELD_COUNT:
        return std::round(value);
    case BUFF_COOLTIME_REDUCE:
        target.ReduceCooldowns(hit.row.GetValue());
        return 0;
    case BUFF_REMOVE_DEBUFF:
        target.GetBuffs().RemoveByCategory(static_cast<int>(std::nearbyint(value)), BuffCategory::DEBUFF);
        return 0;
    case ACTION_REMOVE_BUFF:
        target.GetBuffs().RemoveByCategory(static_cast<int>(std::nearbyint(value)), BuffCategory::BUFF);
        return 0;
    case BUFF_REMOVE_DOT:
        for (const SkillEffectType dot : {ACTION_DOT_DAMAGE, ACTION_DOT_WORLDBOSS, ACTION_DOT_DAMAGE_CHANGE})
            target.GetBuffs().RemoveBuff(dot);
        return 0;
    case BUFF_TELEPORT:
        Teleport(hit.caster);
        return 0;
    case ACTION_SPAWN_BOMB:
        target.GetTeam().SpawnBombs();
        return 0;
    case ACTION_SUICIDE:
        target.Kill(true);
        observer.OnSound("Bomb");
        return 0;
    case ACTION_EXECUTION:
        Execute(hit);
        return 0;
    default:
        break;
    }
    const SkillEffectInfo& info = GetSkillEffectInfo(type);
    if (!info.castEffect.empty())
        observer.OnEffect(target, info.castEffect);
    return hit.row.GetBuffCategory() != BuffCategory::NONE ? value : 0;
}

double SkillExecutor::GetRawDamage(const EffectHit& hit) const
{
    const BattleUnit& caster = hit.caster;
    const double value = hit.row.GetValue();
    if (caster.GetKind() == UnitKind::WORLD_BOSS && &hit.row == &hit.rows.front())
        return std::max(1.0, std::round(hit.target.GetStat(StatType::HP) * value * 0.01));
    double attack = caster.GetStat(StatType::ATTACK) * value;
    if (caster.GetKind() == UnitKind::TOWER_CHAR_BOSS && caster.GetState() == AnimState::SKILL2) {
        attack *= 0.4;
        if (hit.row.GetDistance() > 3)
            attack *= 0.33;
    }
    return std::max(attack - hit.target.GetStat(StatType::DEFENSE), attack * 0.1);
}

double SkillExecutor::DealDamage(EffectHit& hit)
{
    using enum StatType;
    BattleUnit& caster = hit.caster;
    BattleUnit& target = hit.target;
    Random& random = caster.GetContext().random;

    double damage = GetRawDamage(hit);
    const double criticalChance = caster.GetStat(CRI_RATE) - target.GetStat(CRI_RATE_DOWN);
    double criticalDamage = 0;
    if (criticalChance > random.NextFloat(0, 100)) {
        hit.type = DamageTextType::CRI;
        criticalDamage = (caster.GetStat(CRI_DMG) - target.GetStat(CRI_DMG_DOWN)) * damage * Percent;
    }
    damage += std::max(1.0, criticalDamage);

    const double accuracy = caster.GetStat(HIT);
    const double accuracyAndDodge = accuracy + target.GetStat(DODGE);
    const float roll = random.NextFloat(0, 1);
    if (accuracyAndDodge <= 0 || accuracy / accuracyAndDodge <= roll) {
        hit.type = DamageTextType::DODGE;
        damage *= 0.5;
    }

    const double vulnerability = std::min(0.4, target.GetBuffs().SumBuffValue(ACTION_HARM_UP) * 0.01);
    const double modifiers = SumModifiers(hit);
    damage += damage * (caster.GetStat(DAMAGE_UP) * 0.01);
    damage += (modifiers + vulnerability) * damage;

    // Reduction applies in steps of 60 per cent, each to the remaining damage. Stats of another player's team may be
    // arbitrarily large, so the loop also ends when no damage is left.
    for (double reduction = target.GetStat(DAMAGE_REDUCTION); reduction > 0 && std::abs(damage) > 0; reduction -= 60)
        damage -= damage * std::min(60.0, reduction) * 0.01;
    const double mitigation = target.GetStat(DAMAGE_MITIGATION);
    damage *= 1 - mitigation / (mitigation + 160);
    if (target.GetStat(REDUCTION_RATE) * 0.01 > random.NextFloat(0, 1))
        damage *= 0.5;
    if (target.GetCharId() == DamageResistantHero)
        damage *= 0.65;
    damage = std::round(damage);
    caster.AddTotalDamage(damage);

    if (target.HasBuff(BUFF_UNBEATABLE) || target.HasBuff(BUFF_SHIELD_COUNT)) {
        damage = target.HasBuff(BUFF_UNBEATABLE) ? 0 : 1;
        hit.type = DamageTextType::ATTACK;
    }
    target.ChangeHp(-damage);
    if (target.GetKind() == UnitKind::TRAINING_BOSS)
        target.SetState(AnimState::DAMAGE);
    if (target.GetKind() != UnitKind::WORLD_BOSS)
        target.GetObserver().OnEffect(target, "CommonDamage");
    ApplyLifesteal(hit, damage);
    return damage;
}

double SkillExecutor::SumModifiers(const EffectHit& hit) const
{
    BattleUnit& caster = hit.caster;
    const BattleUnit& target = hit.target;
    const auto count = [&](SkillEffectType type) -> int {
        switch (type) {
        case ACTION_DAMAGE_UP:
            return 1;
        case ACTION_DAMAGE_UP_DEFENCE:
            return target.GetRow().GetRoleType() == RoleType::DEFENSE;
        case ACTION_DAMAGE_UP_CRI:
            return hit.type == DamageTextType::CRI;
        case ACTION_DAMAGE_UP_BOSS:
            return target.GetKind() != UnitKind::CHAR;
        case ACTION_DAMAGE_UP_DOT:
            return target.HasBuff(ACTION_DOT_DAMAGE);
        case ACTION_DAMAGE_UP_DEBUFF:
            return std::min(6, target.GetBuffs().CountByCategory(BuffCategory::DEBUFF));
        case ACTION_DAMAGE_UP_HP_REDUCE: // costs the caster HP
            if (caster.GetHpRatio() < 0.3)
                return 0;
            caster.LoseHpFifth();
            return 1;
        default:
            return 0;
        }
    };
    double sum = 0;
    for (const SkillRow& row : hit.rows)
        if (&row != &hit.row)
            sum += row.GetValue() * 0.01 * count(row.GetSkillType());
    return sum;
}

void SkillExecutor::ApplyLifesteal(const EffectHit& hit, double damage) const
{
    BattleUnit& caster = hit.caster;
    for (const SkillRow& row : hit.rows) {
        if (row.GetSkillType() != ACTION_BLOODSUCKING || &row == &hit.row)
            continue;
        const double ratio = row.GetValue() * 0.01;
        const double maxHeal = std::trunc(caster.GetStat(StatType::HP) * ratio);
        const double heal = std::max(0.0, std::min(std::round(damage * ratio), maxHeal));
        caster.ChangeHp(heal);
        caster.GetObserver().OnDamageText(
            {.unit = caster, .textId = ToInt(ACTION_BLOODSUCKING), .amount = heal, .color = DamageTextColor::BLUE});
    }
}

void SkillExecutor::Execute(const EffectHit& hit) const
{
    BattleUnit& target = hit.target;
    if (target.IsDead() || target.GetHpRatio() > hit.row.GetValue() * 0.01)
        return;
    if (target.IsScoreBoss())
        return target.GetObserver().OnDamageText({.unit = target, .textId = ToInt(TextId::Immune)});
    target.GetObserver().OnDamageText(
        {.unit = target, .textId = ToInt(ACTION_EXECUTION), .type = DamageTextType::ATTACK, .actor = &hit.caster});
    hit.caster.AddTotalDamage(target.GetHp() + target.GetShield() + target.GetShieldCount());
    target.Kill(false);
    target.GetObserver().OnEffect(target, "Execution");
}

// Moves the caster behind the farthest enemy.
void SkillExecutor::Teleport(BattleUnit& caster) const
{
    BattleUnit* farthest = nullptr;
    float distance = -1;
    for (BattleUnit& unit : caster.GetTeam().GetOpponent())
        if (unit.IsFighting() && caster.DistanceTo(unit) > distance) {
            distance = caster.DistanceTo(unit);
            farthest = &unit;
        }
    if (!farthest)
        return;
    const Vec3 delta = farthest->GetPosition() - caster.GetPosition();
    caster.JumpTo(farthest->GetPosition() + (distance > 0 ? delta * (2 / distance) : Vec3{}));
    caster.LookAt(farthest->GetPosition());
    caster.ClearTarget();
    caster.FindTarget();
}

void SkillExecutor::ApplyBuff(const EffectHit& hit, double amount) const
{
    UnitActiveBuffs& buffs = hit.target.GetBuffs();
    if (hit.row.GetSkillType() != ACTION_DOT_DAMAGE_CHANGE)
        return buffs.AddBuff(hit.caster, hit.row, amount);
    for (int converted = buffs.RemoveByCategory(MaxConvertedBuffs, BuffCategory::BUFF); converted > 0; --converted)
        buffs.AddBuff(hit.caster, hit.row, amount, true);
}

void SkillExecutor::ShowAmount(const EffectHit& hit, double amount) const
{
    const SkillEffectType type = hit.row.GetSkillType();
    hit.target.GetObserver().OnDamageText({.unit = hit.target,
                                           .textId = type == ACTION_ATTACK_DAMAGE ? 0 : ToInt(type),
                                           .amount = amount,
                                           .color = PickColor(hit.target, hit.row, hit.type),
                                           .type = hit.type,
                                           .actor = &hit.caster});
}

} // namespace lantern
