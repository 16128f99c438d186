// Table rows of summons (gacha): rates, banners and their step rewards; and of clovers, roulette and dice board.
#pragma once

#include "core/FeatureTypes.h"
#include "core/Reward.h"

#include <cstdint>
#include <string>
#include <vector>

namespace lantern {

class TableRow;

// One-time reward of a banner for a number of summons.
class SummonPickUpChoice
{
public:
    SummonPickUpChoice(int threshold, int rewardId, int rewardCount)
        : m_nThreshold(threshold),
          m_nRewardId(rewardId),
          m_nRewardCount(rewardCount)
    {
    }
    int GetThreshold() const { return m_nThreshold; }
    int GetRewardId() const { return m_nRewardId; } // a hero or a pet, like the banner
    int GetRewardCount() const { return m_nRewardCount; }

private:
    int m_nThreshold;
    int m_nRewardId;
    int m_nRewardCount;
};

// Rates of a summon level, and the rewards for completing it.
class SummonRateRow
{
public:
    int GetLevel() const { return m_nLevel; }
    const std::vector<float>& GetRates() const { return m_rates; } // per cent for each rarity
    int GetCount() const { return m_nCount; }                      // summons needed to leave the level
    int GetRewardChar() const { return m_nRewardChar; }
    int GetRewardPet() const { return m_nRewardPet; }

    void Read(const TableRow& row);

private:
    int m_nLevel = 0;
    std::vector<float> m_rates;
    int m_nCount = 0;
    int m_nRewardChar = 0;
    int m_nRewardPet = 0;
};

// A banner of the summon screen. Banner 1 is the standing banner: it never ends and features nothing.
class SummonPickUpRow
{
public:
    SummonType GetType() const { return m_eType; }
    int GetId() const { return m_nId; }
    int GetImage() const { return m_nImage; }
    int GetDate() const { return m_nDate; }                                         // last day; 0: never ends
    const std::vector<int>& GetPickUpIds() const { return m_pickUpIds; }            // featured heroes or pets
    const std::vector<SummonPickUpChoice>& GetChoices() const { return m_choices; } // by rising threshold

    void Read(const TableRow& row);

private:
    SummonType m_eType = SummonType::NONE;
    int m_nId = 0;
    int m_nImage = 0;
    int m_nDate = 0;
    std::vector<int> m_pickUpIds;
    std::vector<SummonPickUpChoice> m_choices;
};

class CloverRow
{
public:
    int GetId() const { return m_nId; }
    int GetRarity() const { return m_nRarity; }
    float GetRate() const { return m_fRate; } // per cent
    const RewardList& GetRewards() const { return m_rewards; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    int m_nRarity = 0;
    float m_fRate = 0;
    RewardList m_rewards;
};

class RouletteSlotRow
{
public:
    int GetId() const { return m_nId; }
    int GetRarity() const { return m_nRarity; }
    float GetRate() const { return m_fRate; } // per cent
    const RewardList& GetRewards() const { return m_rewards; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    int m_nRarity = 0;
    float m_fRate = 0;
    RewardList m_rewards;
};

// A cell of the dice board.
class DiceBoardRow
{
public:
    float GetX() const { return m_fX; }
    float GetY() const { return m_fY; }
    const RewardList& GetRewards() const { return m_rewards; }

    void Read(const TableRow& row);

private:
    float m_fX = 0;
    float m_fY = 0;
    RewardList m_rewards;
};

} // namespace lantern
