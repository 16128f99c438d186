#include "features/growth/GrowStatData.h"

#include "core/constants/Growth.h"
#include "core/PlayerSettings.h"
#include "features/events/GuideMissionTracker.h"
#include "features/events/GuideProgress.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "features/growth/RelicCollection.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"

#include <algorithm>
#include <cmath>

namespace lantern {

void GrowStatData::Init()
{
    m_levels.fill(0);
    m_levelPointUse = 0;
    m_levelPointIndex = 0;
}

std::int64_t GrowStatData::GetMaxLevel(GrowStatType stat) const
{
    const GrowStatRow& row = GetGrowStatRow(stat);
    return row.tab == GrowTabType::LEVEL ? (m_levelPointIndex + 1) * row.levelMax : row.levelMax;
}

bool GrowStatData::IsOpen(GrowStatType stat) const
{
    const GrowStatRow& row = GetGrowStatRow(stat);
    return !row.bLast || std::ranges::all_of(GetGrowStatRows(), [this, &row](const GrowStatRow& other) {
        return other.tab != row.tab || other.bLast || IsFinished(other.stat);
    });
}

double GrowStatData::GetStatBonus(GrowStatType stat) const
{
    return GetStatLevel(stat) * GetGrowStatRow(stat).bonus;
}

double GrowStatData::GetNextBonus(GrowStatType stat) const
{
    const GrowStatRow& row = GetGrowStatRow(stat);
    return static_cast<double>(std::min(GetStatLevel(stat) + GetStepLevels(row.tab), GetMaxLevel(stat))) * row.bonus;
}

GrowStepType GrowStatData::GetStep(GrowTabType tab) const
{
    const std::string_view setting = GetGrowTabRow(tab).stepSetting;
    return setting.empty() ? GrowStepType::ONE
                           : static_cast<GrowStepType>(PlayerSettings::Get().Read(setting, ToInt(GrowStepType::ONE)));
}

void GrowStatData::SetStep(GrowTabType tab, GrowStepType step)
{
    PlayerSettings::Get().Write(GetGrowTabRow(tab).stepSetting, ToInt(step));
}

int GrowStatData::GetStepLevels(GrowTabType tab) const
{
    switch (GetStep(tab)) {
    case GrowStepType::TEN:
        return 10;
    case GrowStepType::HUNDRED:
        return 100;
    default:
        return 1;
    }
}

double GrowStatData::GetLevelUpCost(GrowStatType stat) const
{
    const GrowStatRow& row = GetGrowStatRow(stat);
    const std::int64_t level = GetStatLevel(stat);
    double cost = 0;
    const int levels = GetStepLevels(row.tab);
    for (int step = 0; step < levels; ++step) {
        if (step > 0 && level + step >= GetMaxLevel(stat))
            break; // there are no levels beyond the last one
        cost = std::floor(cost + GetGrowPrice(row.price, static_cast<double>(level + step + 1)));
    }
    cost = std::max(cost, 1.0);
    if (row.tab == GrowTabType::ENCHANT)
        cost -= std::round(cost * Player().Relics().SumRelicValue(RelicEffectType::GOLD_SAIL) * 0.01f);
    return std::floor(cost);
}

bool GrowStatData::CanLevelUp(GrowStatType stat) const
{
    if (IsFinished(stat) || !IsOpen(stat))
        return false;
    const GoodsType goods = GetGrowTabRow(GetGrowTab(stat)).goods;
    const double held =
        goods == GoodsType::NONE ? static_cast<double>(GetLevelPointRemain()) : Player().Profile().GetGoods(goods);
    return GetLevelUpCost(stat) <= held;
}

bool GrowStatData::LevelUp(GrowStatType stat)
{
    if (!CanLevelUp(stat))
        return false;
    const GrowStatRow& row = GetGrowStatRow(stat);
    const GrowTabRow& tab = GetGrowTabRow(row.tab);
    const double cost = GetLevelUpCost(stat);
    if (tab.goods == GoodsType::NONE)
        m_levelPointUse += static_cast<std::int64_t>(cost);
    else
        Player().Profile().AddGoods(tab.goods, -cost);

    const int levels = GetStepLevels(row.tab);
    const std::int64_t level = std::min(GetStatLevel(stat) + levels, GetMaxLevel(stat));
    SetStatLevel(stat, level);
    const bool bAllFinished = std::ranges::all_of(GetGrowStatRows(), [this](const GrowStatRow& other) {
        return other.tab != GrowTabType::LEVEL || IsFinished(other.stat);
    });
    if (row.tab == GrowTabType::LEVEL && bAllFinished)
        ++m_levelPointIndex;

    Host().RecalcStats();
    if (row.tab == GrowTabType::ENCHANT) {
        Player().Quests().AddQuestProgress(QuestProgressKind::TEAM_ENCHANT_LEVELUP, levels);
        Player().GuideMission().AddGuideProgress(MissionProgressType::TEAM_ENCHANT_LEVELUP, levels);
    }
    if (row.guide != GuideProgressType::NONE)
        Player().Guide().AddProgress(row.guide, level);
    if (tab.story != StoryProgressType::NONE)
        Player().Story().AddProgress(tab.story, level);
    Host().ScheduleSave(SaveKind::GROW);
    return true;
}

UpgradeResult GrowStatData::ResetTab(GrowTabType tab)
{
    PlayerProfile& profile = Player().Profile();
    const GoodsType goods = GetGrowTabRow(tab).goods;
    const UpgradeResult result =
        profile.RefundForCrystals(goods, profile.GetUsedGoods(goods), GameConstants::ResetCostCrystal);
    if (result != UpgradeResult::Done)
        return result;
    profile.SetUsedGoods(goods, 0);
    for (const GrowStatRow& row : GetGrowStatRows())
        if (row.tab == tab)
            SetStatLevel(row.stat, 0);
    Host().RecalcStats();
    return result;
}

std::int64_t GrowStatData::GetLevelPointRemain() const
{
    return Player().Profile().GetLevel() * 100 - m_levelPointUse;
}

void GrowStatData::VisitFields(DocumentFields& document)
{
    if (!document.Holds("CharStat"))
        return;
    document.Map("CharStat", [this](DocumentFields& stats) {
        for (const GrowStatType stat : EnumMembers<GrowStatType>())
            stats.Map(EnumName(stat),
                      [this, stat](DocumentFields& fields) { fields.Required("Level", m_levels[stat]); });
    });
    document.Map("CharGrowData", [this](DocumentFields& fields) {
        fields.Required("LevelPointUse", m_levelPointUse);
        fields.Required("LevelPointIndex", m_levelPointIndex);
    });
}

} // namespace lantern
