// Events of a battle, for screens. Lasting state (position, clip, HP, buffs, markers) is read from the units each
// frame. Observers never change the battle.
#pragma once

#include "core/BattleTypes.h"
#include "core/GoodsTypes.h"

#include <optional>
#include <string_view>

namespace lantern {

class BattleUnit;
struct BattleResult;
struct SkillMarker;

// Words and a number over a unit: "{text} {amount}", either of them alone, or both.
struct DamageText
{
    const BattleUnit& unit;
    int textId = 0;
    std::optional<double> amount;
    DamageTextColor color = DamageTextColor::RED;
    DamageTextType type = DamageTextType::NONE;
    const BattleUnit* actor = nullptr; // who caused it
};

class BattleObserver
{
public:
    virtual ~BattleObserver() = default;

    // --- units ---

    virtual void OnUnitAppeared(const BattleUnit& /*unit*/) {} // or wears something else
    virtual void OnDamageText(const DamageText& /*text*/) {}
    virtual void OnSkill(const BattleUnit& /*unit*/, int /*skillId*/) {} // any but the basic attack
    virtual void OnCameraShake(float /*weight*/) {}                      // up to 1: the ground trembles

    // --- effects, by name ---

    // On a unit, and it moves with it. `actor`: who struck the blow.
    virtual void OnEffect(const BattleUnit& /*unit*/, std::string_view /*name*/, const BattleUnit* /*actor*/ = nullptr)
    {
    }
    virtual void OnAreaEffect(const SkillMarker& /*area*/, std::string_view /*name*/) {}
    virtual void OnProjectile(const BattleUnit& /*unit*/, const BattleUnit& /*target*/, std::string_view /*name*/) {}
    virtual void OnSound(std::string_view /*name*/) {}

    // --- the battle ---

    virtual void OnBattleChanged(BattleType /*type*/) {} // a new kind or the next round: map, music, panels
    virtual void OnPartyChanged() {}
    virtual void OnStageBossAppeared() {} // comes on
    virtual void OnStageBossEnded(bool /*bClear*/) {}
    virtual void OnReward(GoodsType /*goods*/, double /*amount*/) {}
    virtual void OnBattleEnded(const BattleResult& /*result*/) {}
};

} // namespace lantern
