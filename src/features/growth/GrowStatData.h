// Levels of the 49 stats on the growth screen, and the costs of their upgrades.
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
    bool IsOpen(GrowStatType stat) const;         // the last stats of a tab unlock when all others there are finished
    double GetStatBonus(GrowStatType stat) const; // per cent
    double GetNextBonus(GrowStatType stat) const; // after the next upgrade
    static GrowTabType GetGrowTab(GrowStatType stat) { return GetGrowStatRow(stat).tab; }

    // Levels per upgrade on a tab. Stored in the PlayerSettings, not in the player's document.
    GrowStepType GetStep(GrowTabType tab) const;
    void SetStep(GrowTabType tab, GrowStepType step);
    double GetLevelUpCost(GrowStatType stat) const; // of the whole upgrade, in the currency of the tab
    bool CanLevelUp(GrowStatType stat) const;
    // Buys an upgrade, and updates battle stats, quests and guide. Returns false if it can't be bought.
    bool LevelUp(GrowStatType stat);

    // Resets a tab to level 0 for crystals, and refunds all goods spent on it. The caller has to save that.
    UpgradeResult ResetTab(GrowTabType tab);

    // Points from the player's level pay for the stats of the tab LEVEL. When all of these are finished, the level
    // point index goes up, which raises their maximum.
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
};

} // namespace lantern
