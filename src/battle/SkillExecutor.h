// Applies a hit of a skill: finds the targets of each of its effects, and changes them.
#pragma once

#include "core/BattleTypes.h"
#include "engine/scene/Geometry.h"

#include <vector>

namespace lantern {

class BattleTeam;
class BattleUnit;
class SkillRow;
class UnitSkillSlot;

class SkillExecutor
{
public:
    void ExecuteHit(BattleUnit& caster, const UnitSkillSlot& skill, int hit); // the first hit is 1

private:
    struct EffectHit // one effect on its way to one target
    {
        BattleUnit& caster;
        BattleUnit& target;
        const std::vector<SkillRow>& rows; // of the whole skill
        const SkillRow& row;
        DamageTextType type = DamageTextType::ATTACK;
    };

    void FindTargets(BattleUnit& caster, const SkillRow& row);
    void AddAround(BattleTeam& team, const Vec3& middle, float range);
    void AddOnRay(BattleTeam& team, const SkillRow& row, const Vec3& start, const Vec3& forward);
    void AddTarget(BattleUnit& unit);

    double Apply(EffectHit& hit); // the amount that is shown and that a buff keeps
    double DealDamage(EffectHit& hit);
    double GetRawDamage(const EffectHit& hit) const;
    double SumModifiers(const EffectHit& hit) const; // added share of the damage
    void ApplyLifesteal(const EffectHit& hit, double damage) const;
    void Execute(const EffectHit& hit) const;
    void Teleport(BattleUnit& caster) const;
    void ApplyBuff(const EffectHit& hit, double amount) const;
    void ShowAmount(const EffectHit& hit, double amount) const;

    std::vector<BattleUnit*> m_targets; // reused, to avoid allocations
};

} // namespace lantern
