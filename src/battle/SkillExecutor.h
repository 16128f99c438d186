// Executes the hits of skills: selects the targets of each effect, and applies damage (critical hits, dodges,
// lifesteal), heals, buffs and debuffs.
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
    struct EffectHit // one effect on one target
    {
        BattleUnit& caster;
        BattleUnit& target;
        const std::vector<SkillRow>& rows; // of the whole skill
        const SkillRow& row;
        DamageTextType type = DamageTextType::ATTACK;
    };

    void FindTargets(BattleUnit& caster, const SkillRow& row);
    void AddInRadius(BattleTeam& team, const Vec3& centre, float radius);
    void AddOnRay(BattleTeam& team, const SkillRow& row, const Vec3& start, const Vec3& forward);
    void AddTarget(BattleUnit& unit);

    double Apply(EffectHit& hit); // returns the amount for the damage text and the buff
    double DealDamage(EffectHit& hit);
    double GetRawDamage(const EffectHit& hit) const;
    double SumModifiers(const EffectHit& hit) const; // bonus factor for the damage
    void ApplyLifesteal(const EffectHit& hit, double damage) const;
    void Execute(const EffectHit& hit) const;
    void Teleport(BattleUnit& caster) const;
    void ApplyBuff(const EffectHit& hit, double amount) const;
    void ShowAmount(const EffectHit& hit, double amount) const;

    std::vector<BattleUnit*> m_targets; // reused, to avoid allocations
};

} // namespace lantern
