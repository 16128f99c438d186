// Table of the 49 stats of the growth screen: tab, cost formula, bonus for each level and highest level.
#pragma once

#include "core/FeatureTypes.h"
#include "core/GoodsTypes.h"
#include "core/StatTypes.h"

#include <cstdint>
#include <limits>
#include <span>
#include <string_view>

namespace lantern {

// Tabs of the growth screen.
LANTERN_ENUM(GrowTabType, NONE = -1, ENCHANT, LEVEL, WORLDBOSS, TRAINING, RELIC, TOTEM, FIGURE, EMBLEM, SEAL, BOSS_RAID,
             MAX);

// Levels bought with one tap: 1, 10 or 100.
LANTERN_ENUM(GrowStepType, NONE = -1, ONE, TEN, HUNDRED, MAX);

// Formula for the cost of a level, see GetGrowPrice.
enum class GrowPrice
{
    Square,
    Point,
    Fifth,
    Training,
    TrainingDamage,
    Totem,
    TotemPower,
    Thousandth,
    ThousandthPower
};

// Common properties of the stats of one tab.
struct GrowTabRow
{
    GrowTabType tab;
    GoodsType goods;                                   // currency for levels; NONE: level points
    std::string_view stepSetting;                      // the selected GrowStepType in PlayerSettings; empty: always ONE
    StoryProgressType story = StoryProgressType::NONE; // story step that counts its levels
};

struct GrowStatRow
{
    static constexpr std::int64_t NoMaximum = std::numeric_limits<std::int64_t>::max();

    GrowStatType stat;
    GrowTabType tab;
    GrowPrice price;
    double bonus;          // per cent for each level
    std::int64_t levelMax; // on the LEVEL tab: the first cap, which is raised in steps of the same size
    int nameText = 0;
    GuideProgressType guide = GuideProgressType::NONE; // guide step that counts its level
    bool bLast = false;                                // unlocked once all others of the tab are at their maximum
};

std::span<const GrowStatRow> GetGrowStatRows(); // in the order of GrowStatType
const GrowStatRow& GetGrowStatRow(GrowStatType stat);
const GrowTabRow& GetGrowTabRow(GrowTabType tab); // throws std::out_of_range for a tab without stats

// Cost of this level, not rounded.
double GetGrowPrice(GrowPrice price, double level);

} // namespace lantern
