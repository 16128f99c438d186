// Rows about fighters: heroes and monsters, their skills and costumes, and what makes heroes stronger.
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

// When a skill of a fighter hits, in seconds from its start.
struct SkillSlotTiming
{
    int skillId = 0;
    std::vector<float> hitTimes;
    float endTime = 0;
};

// How a skill looks.
struct SkillSlotType
{
    SkillCastType castType = SkillCastType::NONE;
    std::string effect;    // on its way or at the target; empty for none
    std::string ownEffect; // on the fighter; empty for none
};

class CharacterRow
{
public:
    int GetId() const { return m_nId; }
    bool IsPlayer() const { return m_bPlayer; } // the player can own this hero
    RoleType GetRoleType() const { return m_eRoleType; }
    int GetRarity() const { return m_nRarity; }
    double GetStat(StatType type) const { return m_stats[type]; } // attack, defense, HP and its recovery; 0 for others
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

// One effect of a skill. A skill is all the rows with its id.
class SkillRow
{
public:
    int GetId() const { return m_nId; }
    SkillEffectType GetSkillType() const { return m_eSkillType; }
    SkillActivation GetActivation() const;
    float GetDistance() const { return m_fDistance; }     // how near a target must be
    float GetRange() const { return m_fRange; }           // radius of the area
    float GetRangePoint() const { return m_fRangePoint; } // where it begins, in front of the fighter
    float GetRayDistance() const { return m_fRayDistance; }
    bool IsShowRange() const { return m_bShowRange; } // marks its area on the ground
    SkillInvokeType GetInvokeType() const { return m_eInvokeType; }
    BuffCategory GetBuffCategory() const { return m_eBuffCategory; }
    SkillTargetType GetTarget() const { return m_eTarget; }
    float GetRate() const { return m_fRate; } // chance per cent that it happens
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

// Another look for a hero and his skills.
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

// What an option of a potential slot gives, for each grade.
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

// One step of ascension: the cards that it takes, for each rarity.
class TranscendRow
{
public:
    int GetQuantity(int rarity) const { return m_quantities[rarity]; }

    void Read(const TableRow& row);

private:
    std::array<int, GameConstants::TopRarity + 1> m_quantities{};
};

// A trial against other heroes. Each one passed makes the whole party stronger.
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
