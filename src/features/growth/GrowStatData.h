// Levels of the 49 tracks of the growth screen, and what the next ones cost.
#pragma once

#include "core/StatTypes.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"
#include "player/shared/GrowStatTable.h"
#include "player/shared/UpgradeResult.h"

#include <cstdint>

namespace lantern {

class GrowStatData : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init();

    std::int64_t GetStatLevel(GrowStatType stat) const { return m_levels[stat]; }
    void SetStatLevel(GrowStatType stat, std::int64_t level) { m_levels[stat] = level; }
    std::int64_t GetMaxLevel(GrowStatType stat) const;
    bool IsFinished(GrowStatType stat) const { return GetStatLevel(stat) >= GetMaxLevel(stat); }
    bool IsOpen(GrowStatType stat) const;         // the last ones of a tab wait for all others there
    double GetStatBonus(GrowStatType stat) const; // per cent
    double GetNextBonus(GrowStatType stat) const; // after the next step
    static GrowTabType GetGrowTab(GrowStatType stat) { return GetGrowStatRow(stat).tab; }

    // Levels that one press buys on a tab. Kept on this machine, not with the player.
    GrowStepType GetStep(GrowTabType tab) const { return m_steps[tab]; }
    void SetStep(GrowTabType tab, GrowStepType step);
    double GetLevelUpCost(GrowStatType stat) const; // of the whole step, in what its tab takes
    bool CanLevelUp(GrowStatType stat) const;
    // Buys the step and updates stats, quests and guide; false when it can't be bought.
    bool LevelUp(GrowStatType stat);

    // All tracks of a tab to level 0. What was ever spent of its goods comes back, for crystals. The caller awaits the
    // save of the player's growth.
    UpgradeResult ResetTab(GrowTabType tab);

    // A player's levels give points; four tracks are paid with them. When all four are finished, they can go on.
    std::int64_t GetLevelPointRemain() const;
    std::int64_t GetLevelPointUse() const { return m_levelPointUse; }
    void SetLevelPointUse(std::int64_t points) { m_levelPointUse = points; }
    std::int64_t GetLevelPointIndex() const { return m_levelPointIndex; }
    void SetLevelPointIndex(std::int64_t index) { m_levelPointIndex = index; }

    void VisitFields(DocumentFields& document);

private:
    int GetStepLevels(GrowTabType tab) const;

    EnumArray<GrowStatType, std::int64_t> m_levels{};
    std::int64_t m_levelPointUse = 0;
    std::int64_t m_levelPointIndex = 0;
    EnumArray<GrowTabType, GrowStepType> m_steps{};
};

} // namespace lantern
