// Observer of a battle, for screens. It only receives events; screens read the state of units (position, clip, HP,
// buffs, telegraphs) each frame. Observers must not change the battle.
#pragma once

#include "core/BattleTypes.h"

#include <optional>
#include <string_view>

namespace lantern {

enum class GoodsType : int; // see core/GoodsTypes.h

class BattleUnit;
struct BattleResult;
struct SkillMarker;

// Floating combat text: a text, an amount or both.
struct DamageText
{
    const BattleUnit& unit;
    int textId = 0;
    std::optional<double> amount;
    DamageTextColor color = DamageTextColor::RED;
    DamageTextType type = DamageTextType::NONE;
    const BattleUnit* actor = nullptr; // unit that caused it
};

class BattleObserver
{
public:
    virtual ~BattleObserver() = default;

    // --- units ---

    virtual void OnUnitAppeared(const BattleUnit& /*unit*/) {} // or changed its costume
    virtual void OnDamageText(const DamageText& /*text*/) {}
    virtual void OnSkill(const BattleUnit& /*unit*/, int /*skillId*/) {} // except for the basic attack
    virtual void OnCameraShake(float /*weight*/) {}                      // up to 1

    // --- effects, by name ---

    // Attached to the unit. `actor`: the attacker.
    virtual void OnEffect(const BattleUnit& /*unit*/, std::string_view /*name*/, const BattleUnit* /*actor*/ = nullptr)
    {
    }
    virtual void OnAreaEffect(const SkillMarker& /*area*/, std::string_view /*name*/) {}
    virtual void OnProjectile(const BattleUnit& /*unit*/, const BattleUnit& /*target*/, std::string_view /*name*/) {}
    virtual void OnSound(std::string_view /*name*/) {}
    virtual void OnTapSound(std::string_view /*name*/) {} // answers a tap; other sounds may be skipped

    // --- the battle ---

    virtual void OnBattleChanged(BattleType /*type*/) {} // a new battle or round: update map, music and panels
    virtual void OnPartyChanged() {}
    virtual void OnStageBossAppeared() {}
    virtual void OnStageBossEnded(bool /*bClear*/) {}
    virtual void OnReward(GoodsType /*goods*/, double /*amount*/) {}
    virtual void OnBattleEnded(const BattleResult& /*result*/) {}
};

} // namespace lantern
