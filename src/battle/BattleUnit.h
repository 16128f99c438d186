// One fighter: a hero of the party, a monster, a boss. Units belong to their team for the whole run; each wave reuses
// them.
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
    void SetStats(const StatBlock& stats, bool bFullHp); // else the share of HP stays
    void SetSlot(int slot) { m_slot = slot; }
    void SetScale(float scale) { m_scale = scale; }
    void SetCostumeId(int costumeId) { m_costumeId = costumeId; }
    void SetReloadModel() { m_bReloadModel = true; } // shows the new costume as soon as the unit stands
    void Spawn(const Vec3& position, const Vec3& forward);
    void Despawn();
    void SetEmpty() { m_charId = 0; } // no character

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
    int GetSlot() const { return m_slot; } // place in the formation
    UnitKind GetKind() const { return m_eKind; }
    BossVariant GetVariant() const { return m_eVariant; }
    BattleType GetBattleType() const { return m_eBattleType; } // that an enemy was made for; NONE for the party
    const CharacterRow& GetRow() const { return *m_row; }
    const ModelInfo& GetModel() const { return *m_model; }
    const std::string& GetModelName() const; // of the costume that it wears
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
    void JumpTo(const Vec3& position);
    void Walk(float distance) { m_position += m_forward * distance; }
    void SetForward(const Vec3& forward) { m_forward = forward; }
    void LookAt(const Vec3& place);

    // --- health ---

    // Negative amounts are damage. `bFinal` ignores the shield that counts hits and the last stand, and nothing is paid
    // for the death. `bNoRescue` ignores only the last stand.
    void ChangeHp(double amount, bool bFinal = false, bool bNoRescue = false);
    void Kill(bool bFinal);
    void Revive();
    void Wake(); // from a pose that it holds
    void LoseHpFifth() { m_hp -= 0.2 * GetStat(StatType::HP); }
    bool IsDead() const { return m_hp <= 0; }
    double GetHp() const { return m_hp; }
    double GetHpRatio() const;
    double GetShield() const { return m_shield; }
    double GetShieldCount() const { return m_shieldCount; } // hits, a whole number
    void SetShield(double amount) { m_shield = amount; }
    void SetShieldCount(double count) { m_shieldCount = std::trunc(count); }

    const StatBlock& GetStats() const { return m_stats; }
    double GetBaseStat(StatType stat) const { return m_stats[stat]; }
    double GetStat(StatType stat) const; // with buffs

    UnitActiveBuffs& GetBuffs() { return m_buffs; }
    const UnitActiveBuffs& GetBuffs() const { return m_buffs; }
    bool HasBuff(SkillEffectType type) const { return m_buffs.HasBuff(type); }
    bool IsStunned() const;

    // --- what it does ---

    void SetState(AnimState state); // a skill's state also starts the skill
    AnimState GetState() const { return m_animator.GetState(); }
    bool CanAct() const; // stands, runs, or only strikes a plain blow
    const UnitAnimator& GetAnimator() const { return m_animator; }

    BattleUnit* GetTarget() const { return m_target; }
    void ClearTarget() { m_target = nullptr; }
    BattleUnit* FindTarget(); // the nearest, unless it has one

    std::vector<UnitSkillSlot>& GetSkills() { return m_skills; } // the first is the basic attack
    const std::vector<UnitSkillSlot>& GetSkills() const { return m_skills; }
    const UnitSkillSlot& GetSkill(AnimState state) const; // that this state shows
    void ResetCooldowns();
    void ReduceCooldowns(float seconds); // not that of the basic attack
    SkillCast& GetCast() { return m_cast; }
    const SkillCast& GetCast() const { return m_cast; }

    double GetTotalDamage() const { return m_totalDamage; }
    void AddTotalDamage(double damage);
    void ResetTotalDamage() { m_totalDamage = 0; }

private:
    void Recover();
    void UpdateState();
    void UpdateDeath();
    double Absorb(double amount, double& shield, SkillEffectType buff);
    void DropShield(double& shield, SkillEffectType buff);
    bool IsRescued();
    int PickClip(AnimState state) const;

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
    float m_recoverTimer = 0;
    double m_totalDamage = 0;

    BattleUnit* m_target = nullptr;
    std::vector<UnitSkillSlot> m_skills;
    UnitAnimator m_animator;
    UnitActiveBuffs m_buffs{*this};
    UnitAI m_ai{*this};
    SkillCast m_cast{*this};
    int m_deathStep = 0; // how much of its death has been dealt with
};

} // namespace lantern
