// A unit in battle: a hero, a monster or a boss. Teams keep a fixed pool of units, which each wave reuses.
#pragma once

#include "battle/BattleContext.h"
#include "battle/BattleHost.h"
#include "battle/SkillCast.h"
#include "battle/UnitActiveBuffs.h"
#include "battle/UnitAI.h"
#include "battle/UnitAnimator.h"
#include "battle/UnitSkillSlot.h"
#include "engine/scene/Geometry.h"

#include <cmath>
#include <string>
#include <vector>

namespace lantern {

class BattleModeManager;
class BattleObserver;
class BattleTeam;
class CharacterRow;
struct ModelInfo;

class BattleUnit
{
public:
    BattleUnit(BattleTeam& team, int index);
    BattleUnit(const BattleUnit&) = delete;

    // --- set-up ---

    void Init(int charId, int costumeId = 0, UnitKind kind = UnitKind::CHAR, BossVariant variant = BossVariant::NONE);
    void SetStats(const StatBlock& stats, bool bFullHp); // else keeps the HP ratio
    void SetSlot(int slot) { m_slot = slot; }
    void SetScale(float scale) { m_scale = scale; }
    void SetCostumeId(int costumeId) { m_costumeId = costumeId; }
    void SetReloadModel() { m_bReloadModel = true; } // updates the model once the unit is idle
    void Spawn(const Vec3& position, const Vec3& forward);
    void Despawn();
    void RemoveCharacter() { m_charId = 0; }

    void Tick();

    // --- identity and position ---

    BattleModeManager& GetBattle() const;
    BattleContext& GetContext() const;
    BattleObserver& GetObserver() const;
    BattleTeam& GetTeam() const { return m_team; }
    int GetIndex() const { return m_index; }
    TeamSide GetSide() const;
    int GetCharId() const { return m_charId; } // 0: none
    int GetCostumeId() const { return m_costumeId; }
    int GetSlot() const { return m_slot; } // in the formation
    UnitKind GetKind() const { return m_eKind; }
    BossVariant GetVariant() const { return m_eVariant; }
    BattleType GetBattleType() const { return m_eBattleType; } // decides how enemies behave; NONE for the party
    const CharacterRow& GetRow() const { return *m_row; }
    const ModelInfo& GetModel() const { return *m_model; }
    const std::string& GetModelName() const; // with its costume
    bool IsScoreBoss() const { return m_eKind >= UnitKind::WORLD_BOSS; }

    bool IsSpawned() const { return m_bSpawned; }
    bool IsFighting() const { return m_bSpawned && !IsDead(); }
    const Vec3& GetPosition() const { return m_position; }
    const Vec3& GetForward() const { return m_forward; }
    Vec3 GetPosition(float fraction) const; // between the last two steps, for drawing
    bool FacesRight() const { return m_forward.x >= 0; }
    float GetScale() const { return m_scale; }
    bool IsTouchedBy(const BattleContext::Ray& ray) const;
    float DistanceTo(const BattleUnit& other) const { return (other.m_position - m_position).Length(); }

    void MoveTo(const Vec3& position) { m_position = position; }
    void JumpTo(const Vec3& position); // drawn without interpolation
    void MoveForward(float distance) { m_position += m_forward * distance; }
    void SetForward(const Vec3& forward) { m_forward = forward; }
    void LookAt(const Vec3& position);

    // --- health ---

    // Negative amounts are damage. `bFinal` removes the shield that counts hits and ignores the last stand, and the
    // death gives no reward. `bIgnoreLastStand` ignores only the last stand (PASSIVE_NO_DIE).
    void ChangeHp(double amount, bool bFinal = false, bool bIgnoreLastStand = false);
    void Kill(bool bFinal);
    void Revive();
    void ResetPose(); // to idle, also from WIN
    // A fifth of the maximum: what ACTION_DAMAGE_UP_HP_REDUCE costs its caster.
    void LoseHpFifth() { m_hp -= 0.2 * GetStat(StatType::HP); }
    bool IsDead() const { return m_hp <= 0; }
    double GetHp() const { return m_hp; }
    double GetHpRatio() const;
    double GetShield() const { return m_shield; }
    double GetShieldCount() const { return m_shieldCount; } // absorbed hits, a whole number
    void SetShield(double amount) { m_shield = amount; }
    void SetShieldCount(double count) { m_shieldCount = std::trunc(count); }

    const StatBlock& GetStats() const { return m_stats; }
    double GetBaseStat(StatType stat) const { return m_stats[stat]; }
    double GetStat(StatType stat) const; // with buffs

    UnitActiveBuffs& GetBuffs() { return m_buffs; }
    const UnitActiveBuffs& GetBuffs() const { return m_buffs; }
    bool HasBuff(SkillEffectType type) const { return m_buffs.HasBuff(type); }
    bool IsStunned() const;

    // --- actions ---

    void SetState(AnimState state); // the state of a skill also casts it
    AnimState GetState() const { return m_animator.GetState(); }
    bool CanAct() const; // idle, running, hit, or using the basic attack
    const UnitAnimator& GetAnimator() const { return m_animator; }

    BattleUnit* GetTarget() const { return m_target; }
    void ClearTarget() { m_target = nullptr; }
    BattleUnit* FindTarget(); // keeps a living target, else selects the nearest enemy

    std::vector<UnitSkillSlot>& GetSkills() { return m_skills; } // the first is the basic attack
    const std::vector<UnitSkillSlot>& GetSkills() const { return m_skills; }
    const UnitSkillSlot& GetSkill(AnimState state) const;
    void ResetCooldowns();
    void ReduceCooldowns(float seconds); // except for the basic attack
    SkillCast& GetCast() { return m_cast; }
    const SkillCast& GetCast() const { return m_cast; }

    double GetTotalDamage() const { return m_totalDamage; }
    void AddTotalDamage(double damage);
    void ResetTotalDamage() { m_totalDamage = 0; }

private:
    void RegenerateHp();
    void UpdateState();
    void UpdateDeath();
    double AbsorbDamage(double amount, double& shield, SkillEffectType buff);
    void RemoveShield(double& shield, SkillEffectType buff);
    bool TryLastStand();
    int PickClipVariant(AnimState state) const;

    BattleTeam& m_team;
    const int m_index;

    int m_charId = 0;
    int m_costumeId = 0;
    int m_slot = 0;
    UnitKind m_eKind = UnitKind::CHAR;
    BossVariant m_eVariant = BossVariant::NONE;
    BattleType m_eBattleType = BattleType::NONE;
    const CharacterRow* m_row = nullptr;
    const ModelInfo* m_model = nullptr;
    bool m_bReloadModel = false;

    bool m_bSpawned = false;
    Vec3 m_position;
    Vec3 m_lastPosition; // one step ago
    Vec3 m_forward{1, 0, 0};
    float m_scale = 1;

    StatBlock m_stats{};
    double m_hp = 0;
    double m_shield = 0;
    double m_shieldCount = 0;
    float m_regenerationTimer = 0;
    double m_totalDamage = 0;

    BattleUnit* m_target = nullptr;
    std::vector<UnitSkillSlot> m_skills;
    UnitAnimator m_animator;
    UnitActiveBuffs m_buffs{*this};
    UnitAI m_ai{*this};
    SkillCast m_cast{*this};
    int m_deathStep = 0; // handled steps of the death animation, see UpdateDeath
};

} // namespace lantern
