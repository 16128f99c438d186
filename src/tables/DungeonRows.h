// Table rows of the stages of dungeons, towers and adventures.
#pragma once

#include "core/BattleTypes.h"
#include "core/Reward.h"

#include <cstdint>
#include <string>
#include <vector>

namespace lantern {

class TableRow;

class DungeonRow
{
public:
    BattleType GetType() const { return m_eType; }
    // Chance in per cent for each rarity, for rewards of heroes, pets or figures.
    const std::vector<float>& GetRates() const { return m_rates; }
    int GetRewardCount() const { return m_nRewardCount; }
    int GetStage() const { return m_nStage; } // level of the enemies
    int GetMonster1() const { return m_nMonster1; }
    int GetMonster2() const { return m_nMonster2; }

    void Read(const TableRow& row);

private:
    BattleType m_eType = BattleType::NONE;
    std::vector<float> m_rates;
    int m_nRewardCount = 0;
    int m_nStage = 0;
    int m_nMonster1 = 0;
    int m_nMonster2 = 0;
};

class TowerRow
{
public:
    int GetId() const { return m_nId; }
    int GetStage() const { return m_nStage; } // level of the enemies
    int GetMonster1() const { return m_nMonster1; }
    int GetMonster2() const { return m_nMonster2; }
    int GetBoss() const { return m_nBoss; }
    const RewardList& GetRewards() const { return m_rewards; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    int m_nStage = 0;
    int m_nMonster1 = 0;
    int m_nMonster2 = 0;
    int m_nBoss = 0;
    RewardList m_rewards;
};

class TowerCharRow
{
public:
    int GetId() const { return m_nId; }
    int GetStage() const { return m_nStage; } // level of the enemies
    const RewardList& GetRewards() const { return m_rewards; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    int m_nStage = 0;
    RewardList m_rewards;
};

class AdventureStageRow
{
public:
    int GetId() const { return m_nId; }
    int GetStage() const { return m_nStage; } // level of the enemies
    int GetMonster1() const { return m_nMonster1; }
    int GetMonster2() const { return m_nMonster2; }
    int GetBoss() const { return m_nBoss; }
    int GetMap() const { return m_nMap; }
    const RewardList& GetRewards() const { return m_rewards; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    int m_nStage = 0;
    int m_nMonster1 = 0;
    int m_nMonster2 = 0;
    int m_nBoss = 0;
    int m_nMap = 0;
    RewardList m_rewards;
};

class RelicDungeonRow
{
public:
    int GetId() const { return m_nId; }
    int GetStage() const { return m_nStage; } // level of the enemies
    int GetRelicId() const { return m_nRelicId; }
    int GetRelicCount() const { return m_nRelicCount; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    int m_nStage = 0;
    int m_nRelicId = 0;
    int m_nRelicCount = 0;
};

} // namespace lantern
