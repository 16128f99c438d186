// Table rows of characters (heroes and monsters), skills, costumes, potentials, ascension and advancement.
#pragma once

#include "core/BattleTypes.h"
#include "core/constants/Party.h"
#include "core/Reward.h"
#include "core/StatTypes.h"

#include <array>
#include <string>
#include <vector>

namespace lantern {

class TableRow;

// Times of a skill's hits and of its end, in seconds from its start.
struct SkillSlotTiming
{
    int skillId = 0;
    std::vector<float> hitTimes;
    float endTime = 0;
};

// Visual effects of a skill.
struct SkillSlotType
{
    SkillCastType castType = SkillCastType::NONE;
    std::string effect;    // projectile, or at the target; empty for none
    std::string ownEffect; // on the caster; empty for none
};

class CharacterRow
{
public:
    int GetId() const { return m_nId; }
    bool IsPlayer() const { return m_bPlayer; } // the player can own this hero
    RoleType GetRoleType() const { return m_eRoleType; }
    int GetRarity() const { return m_nRarity; }
    double GetStat(StatType type) const { return m_stats[type]; } // attack, defense, HP and HP recovery; 0 for others
    const std::string& GetModelName() const { return m_strModel; }
    std::string GetIconName() const { return "Icon_" + m_strModel; }
    std::string GetRarityIconName() const { return "Rarity" + std::to_string(m_nRarity); }
    // Slot 0 is the basic attack.
    const std::vector<SkillSlotTiming>& GetSkillTimings() const { return m_skillTimings; }
    const std::vector<SkillSlotType>& GetSkillTypes() const { return m_skillTypes; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    bool m_bPlayer = false;
    RoleType m_eRoleType = RoleType::NONE;
    int m_nRarity = 0;
    EnumArray<StatType, double> m_stats{};
    std::string m_strModel;
    std::vector<SkillSlotTiming> m_skillTimings;
    std::vector<SkillSlotType> m_skillTypes;
};

// One effect of a skill. A skill consists of all rows with its id.
class SkillRow
{
public:
    int GetId() const { return m_nId; }
    SkillEffectType GetSkillType() const { return m_eSkillType; }
    SkillActivation GetActivation() const;
    float GetDistance() const { return m_fDistance; }     // maximum distance to the target
    float GetRange() const { return m_fRange; }           // radius of the area
    float GetRangePoint() const { return m_fRangePoint; } // distance of the area from the caster
    float GetRayDistance() const { return m_fRayDistance; }
    bool IsShowRange() const { return m_bShowRange; } // telegraphs its area on the ground
    SkillInvokeType GetInvokeType() const { return m_eInvokeType; }
    BuffCategory GetBuffCategory() const { return m_eBuffCategory; }
    SkillTargetType GetTarget() const { return m_eTarget; }
    float GetRate() const { return m_fRate; } // chance in per cent
    float GetValue() const { return m_fValue; }
    float GetBuffTime() const { return m_fBuffTime; }
    float GetCoolTime() const { return m_fCoolTime; }
    float GetCameraShake() const { return m_fCameraShake; }
    SkillTextFormat GetTextFormat() const { return m_eTextFormat; }
    const std::string& GetBuffIcon() const { return m_strBuffIcon; } // empty for none

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    SkillEffectType m_eSkillType = SkillEffectType::NONE;
    float m_fDistance = 0;
    float m_fRange = 0;
    float m_fRangePoint = 0;
    float m_fRayDistance = 0;
    bool m_bShowRange = false;
    SkillInvokeType m_eInvokeType = SkillInvokeType::HIT;
    BuffCategory m_eBuffCategory = BuffCategory::BUFF;
    SkillTargetType m_eTarget = SkillTargetType::MY;
    float m_fRate = 0;
    float m_fValue = 0;
    float m_fBuffTime = 0;
    float m_fCoolTime = 0;
    float m_fCameraShake = 0;
    SkillTextFormat m_eTextFormat = SkillTextFormat::VALUE;
    std::string m_strBuffIcon;
};

// A costume: another model and other skill effects for a hero.
class CostumeRow
{
public:
    int GetId() const { return m_nId; }
    int GetCharId() const { return m_nCharId; }
    bool IsEnabled() const { return m_bEnabled; }
    const std::string& GetModelName() const { return m_strModel; }
    std::string GetIconName() const { return "Icon_" + m_strModel; }
    const std::vector<SkillSlotType>& GetSkillTypes() const { return m_skillTypes; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    int m_nCharId = 0;
    bool m_bEnabled = false;
    std::string m_strModel;
    std::vector<SkillSlotType> m_skillTypes;
};

// Stat bonus of a potential option, by grade.
class PotentialRow
{
public:
    PotentialType GetStatType() const { return m_eStatType; }
    const std::vector<float>& GetValues() const { return m_values; }

    void Read(const TableRow& row);

private:
    PotentialType m_eStatType = PotentialType::NONE;
    std::vector<float> m_values;
};

// Cost of an ascension step in cards, by rarity.
class TranscendRow
{
public:
    int GetQuantity(int rarity) const { return m_quantities[rarity]; }

    void Read(const TableRow& row);

private:
    std::array<int, GameConstants::TopRarity + 1> m_quantities{};
};

// An advancement trial: a battle against other heroes. Each victory raises the stats of the whole party.
class AdvancementRow
{
public:
    int GetId() const { return m_nId; }
    int GetStage() const { return m_nStage; }
    int GetStatUp() const { return m_nStatUp; }
    const RewardList& GetRewards() const { return m_rewards; }
    const std::array<int, GameConstants::DeckSlotCount>& GetCharIds() const { return m_charIds; } // 0: none
    std::string GetIconName() const { return "A_" + std::to_string(m_nId); }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    int m_nStage = 0;
    int m_nStatUp = 0;
    RewardList m_rewards;
    std::array<int, GameConstants::DeckSlotCount> m_charIds{};
};

} // namespace lantern
