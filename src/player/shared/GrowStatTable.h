// The 49 tracks of the growth screen as data: where each stands, what pays for it, how far it goes and what it gives.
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

// Levels that one press buys: 1, 10 or 100.
LANTERN_ENUM(GrowStepType, NONE = -1, ONE, TEN, HUNDRED, MAX);

// How the price of a level follows from its number.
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

// What the tracks of one tab share.
struct GrowTabRow
{
    GrowTabType tab;
    GoodsType goods;                                   // pays for levels; NONE: level points
    std::string_view stepPreference;                   // keeps the chosen step; empty: one level at a time
    StoryProgressType story = StoryProgressType::NONE; // step of the story that looks at its levels
};

struct GrowStatRow
{
    static constexpr std::int64_t NoMaximum = std::numeric_limits<std::int64_t>::max();

    GrowStatType stat;
    GrowTabType tab;
    GrowPrice price;
    double bonus;          // per cent for each level
    std::int64_t levelMax; // on the LEVEL tab: the first cap, which rises by as much each time
    int nameText = 0;
    GuideProgressType guide = GuideProgressType::NONE; // step of the guide that looks at its level
    bool bLast = false;                                // opens when all others of its tab are finished
};

std::span<const GrowStatRow> GetGrowStatRows(); // by rising number of the stat
const GrowStatRow& GetGrowStatRow(GrowStatType stat);
const GrowTabRow& GetGrowTabRow(GrowTabType tab); // of a tab that has tracks

// Price of one level, by its number, before anything is rounded down.
double GetGrowPrice(GrowPrice price, double level);

} // namespace lantern
