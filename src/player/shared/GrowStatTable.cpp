/*
 * Holds the constant data of the growth screen and the formulas for its prices. A stat's row names
 * its tab and its formula, the tab's row names the currency, and GetGrowPrice turns formula and
 * level into an amount. Stats are found by index, which a compile-time check of the row order
 * makes possible, whereas tabs are searched for. The tables don't change at run time, so returned
 * references and spans stay valid.
 */
#include "player/shared/GrowStatTable.h"

#include "core/constants/Growth.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>

namespace lantern {

namespace {

using enum GrowStatType;
using enum GrowPrice;
using Tab = GrowTabType;
using Guide = GuideProgressType;

constexpr std::int64_t NoMaximum = GrowStatRow::NoMaximum;
constexpr std::int64_t LevelCap = GameConstants::LevelStatCapStep;

// RELIC, FIGURE and BOSS_RAID have no row, so positions differ from the numbers of the tabs: TOTEM
// is number 5 but stands at index 4. GetGrowTabRow therefore has to search.
constexpr std::array TabRows = {
    GrowTabRow{Tab::ENCHANT, GoodsType::GOLD, "GrowGold"},
    GrowTabRow{Tab::LEVEL, GoodsType::NONE, "GrowLevel"},
    GrowTabRow{Tab::WORLDBOSS, GoodsType::WORLDBOSS_STONE, "GrowWorldBoss"},
    GrowTabRow{Tab::TRAINING, GoodsType::TRAINING, "", StoryProgressType::TRAINING_LEVELUP},
    GrowTabRow{Tab::TOTEM, GoodsType::TOTEM, "GrowTotem", StoryProgressType::TOTEM_LEVELUP},
    GrowTabRow{Tab::EMBLEM, GoodsType::GUILD_EMBLEM, "GrowEmblem"},
    GrowTabRow{Tab::SEAL, GoodsType::GUILD_SEAL, "GrowSeal"},
};

// Bonus and maximum together give the highest effect: CRI_RATE_TOTEM ends at 2000 levels of
// 0.0075, or 15 per cent. The rows that end in true wait for the rest of their tab, so the other
// rows of TOTEM, EMBLEM and SEAL need a finite maximum; with NoMaximum there, the last ones would
// stay locked. The training rows share one guide step.
constexpr std::array StatRows = {
    GrowStatRow{ATTACK_GOLD, Tab::ENCHANT, Square, 0.01, NoMaximum, 582, Guide::ATTACK_LEVEL},
    GrowStatRow{DEFENSE_GOLD, Tab::ENCHANT, Square, 0.01, NoMaximum, 585, Guide::DEFENSE_LEVEL},
    GrowStatRow{HP_GOLD, Tab::ENCHANT, Square, 0.01, NoMaximum, 587, Guide::HP_LEVEL},
    GrowStatRow{HP_RECOVER_GOLD, Tab::ENCHANT, Square, 0.01, NoMaximum, 588, Guide::HP_RECOVER_LEVEL},

    GrowStatRow{ATTACK_LEVEL, Tab::LEVEL, Point, 0.005, LevelCap, 582, Guide::GROW_ATTACK_LEVEL},
    GrowStatRow{DEFENSE_LEVEL, Tab::LEVEL, Point, 0.005, LevelCap, 585},
    GrowStatRow{HP_LEVEL, Tab::LEVEL, Point, 0.005, LevelCap, 587},
    GrowStatRow{HP_RECOVER_LEVEL, Tab::LEVEL, Point, 0.005, LevelCap, 588},

    GrowStatRow{GOLD_WORLDBOSS, Tab::WORLDBOSS, Fifth, 1, 2000, 442, Guide::WORLDBOSS_GOLD},
    GrowStatRow{EXP_WORLDBOSS, Tab::WORLDBOSS, Fifth, 1, 2000, 443, Guide::WORLDBOSS_EXP},
    GrowStatRow{ATTACK_WORLDBOSS, Tab::WORLDBOSS, Fifth, 0.1, NoMaximum, 582},
    GrowStatRow{DEFENSE_WORLDBOSS, Tab::WORLDBOSS, Fifth, 0.1, NoMaximum, 585},
    GrowStatRow{HP_WORLDBOSS, Tab::WORLDBOSS, Fifth, 0.1, NoMaximum, 587},
    GrowStatRow{HP_RECOVER_WORLDBOSS, Tab::WORLDBOSS, Fifth, 0.1, NoMaximum, 588},

    GrowStatRow{ATTACK_TRAINING, Tab::TRAINING, Training, 0.1, NoMaximum, 0, Guide::TRAINING_LEVELUP},
    GrowStatRow{DEFENSE_TRAINING, Tab::TRAINING, Training, 0.1, NoMaximum, 0, Guide::TRAINING_LEVELUP},
    GrowStatRow{HP_TRAINING, Tab::TRAINING, Training, 0.1, NoMaximum, 0, Guide::TRAINING_LEVELUP},
    GrowStatRow{HP_RECOVER_TRAINING, Tab::TRAINING, Training, 0.1, NoMaximum, 0, Guide::TRAINING_LEVELUP},
    GrowStatRow{GOLD_TRAINING, Tab::TRAINING, Training, 1, NoMaximum, 0, Guide::TRAINING_LEVELUP},
    GrowStatRow{EXP_TRAINING, Tab::TRAINING, Training, 1, NoMaximum, 0, Guide::TRAINING_LEVELUP},
    GrowStatRow{DAMAGE_UP_TRAINING, Tab::TRAINING, TrainingDamage, 0.1, NoMaximum, 0, Guide::TRAINING_LEVELUP},

    GrowStatRow{CRI_RATE_TOTEM, Tab::TOTEM, Totem, 0.0075, 2000, 593},
    GrowStatRow{CRI_DMG_TOTEM, Tab::TOTEM, Totem, 0.015, 2000, 594},
    GrowStatRow{CRI_RATE_DOWN_TOTEM, Tab::TOTEM, Totem, 0.0075, 2000, 595},
    GrowStatRow{CRI_DMG_DOWN_TOTEM, Tab::TOTEM, Totem, 0.015, 2000, 596},
    GrowStatRow{DAMAGE_UP_TOTEM, Tab::TOTEM, Totem, 0.01, 4000, 95017},
    GrowStatRow{DAMAGE_DOWN_TOTEM, Tab::TOTEM, Totem, 0.01, 2000, 95018},
    GrowStatRow{HIT_TOTEM, Tab::TOTEM, Totem, 0.025, 4000, 589},
    GrowStatRow{DODGE_TOTEM, Tab::TOTEM, Totem, 0.025, 4000, 590},
    GrowStatRow{ATTACK_TOTEM, Tab::TOTEM, TotemPower, 0.1, NoMaximum, 582, Guide::NONE, true},
    GrowStatRow{DEFENSE_TOTEM, Tab::TOTEM, TotemPower, 0.1, NoMaximum, 585, Guide::NONE, true},
    GrowStatRow{HP_TOTEM, Tab::TOTEM, TotemPower, 0.1, NoMaximum, 587, Guide::NONE, true},
    GrowStatRow{HP_RECOVER_TOTEM, Tab::TOTEM, TotemPower, 0.1, NoMaximum, 588, Guide::NONE, true},

    GrowStatRow{GOLD_EMBLEM, Tab::EMBLEM, Thousandth, 1, 2000, 442},
    GrowStatRow{EXP_EMBLEM, Tab::EMBLEM, Thousandth, 1, 2000, 443},
    GrowStatRow{HIT_EMBLEM, Tab::EMBLEM, Thousandth, 0.1, 2000, 589},
    GrowStatRow{DODGE_EMBLEM, Tab::EMBLEM, Thousandth, 0.1, 2000, 590},
    GrowStatRow{ATTACK_EMBLEM, Tab::EMBLEM, ThousandthPower, 0.005, NoMaximum, 1080, Guide::NONE, true},
    GrowStatRow{DEFENSE_EMBLEM, Tab::EMBLEM, ThousandthPower, 0.005, NoMaximum, 1081, Guide::NONE, true},
    GrowStatRow{HP_EMBLEM, Tab::EMBLEM, ThousandthPower, 0.005, NoMaximum, 1082, Guide::NONE, true},
    GrowStatRow{HP_RECOVER_EMBLEM, Tab::EMBLEM, ThousandthPower, 0.005, NoMaximum, 1083, Guide::NONE, true},

    GrowStatRow{REDUCTION_RATE_SEAL, Tab::SEAL, Thousandth, 0.01, 2000, 1114},
    GrowStatRow{DAMAGE_DOWN_SEAL, Tab::SEAL, Thousandth, 0.01, 2000, 95018},
    GrowStatRow{HIT_SEAL, Tab::SEAL, Thousandth, 0.1, 2000, 589},
    GrowStatRow{DODGE_SEAL, Tab::SEAL, Thousandth, 0.1, 2000, 590},
    GrowStatRow{ATTACK_SEAL, Tab::SEAL, ThousandthPower, 0.005, NoMaximum, 1110, Guide::NONE, true},
    GrowStatRow{DEFENSE_SEAL, Tab::SEAL, ThousandthPower, 0.005, NoMaximum, 1111, Guide::NONE, true},
    GrowStatRow{HP_SEAL, Tab::SEAL, ThousandthPower, 0.005, NoMaximum, 1112, Guide::NONE, true},
    GrowStatRow{HP_RECOVER_SEAL, Tab::SEAL, ThousandthPower, 0.005, NoMaximum, 1113, Guide::NONE, true},
};

// Evaluated while compiling: a row that is misplaced, doubled or missing stops the build, instead
// of giving a stat the price and bonus of another.
constexpr bool AreInOrder()
{
    for (std::size_t index = 0; index < StatRows.size(); ++index)
        if (static_cast<std::size_t>(StatRows[index].stat) != index)
            return false;
    // If rows are missing at the end, the remaining ones are still in place and pass the loop; the
    // count catches that.
    return StatRows.size() == static_cast<std::size_t>(GrowStatType::MAX);
}
static_assert(AreInOrder(), "rows must be in the order of GrowStatType");

} // namespace

std::span<const GrowStatRow> GetGrowStatRows()
{
    return StatRows;
}

const GrowStatRow& GetGrowStatRow(GrowStatType stat)
{
    // MAX and negative numbers, which the cast turns into huge indexes, throw std::out_of_range.
    return StatRows.at(static_cast<std::size_t>(stat));
}

const GrowTabRow& GetGrowTabRow(GrowTabType tab)
{
    const auto found = std::ranges::find(TabRows, tab, &GrowTabRow::tab);
    if (found == TabRows.end())
        throw std::out_of_range("tab without stats");
    return *found;
}

// The level is a double, so the divisions keep their fractions. The two totem formulas round the
// part that depends on the level; the others return fractions as they are.
double GetGrowPrice(GrowPrice price, double level)
{
    switch (price) {
    case Square:
        // Level 10 costs 10, level 100 costs 1000.
        return level * level * 0.1;
    case Point:
        return 1;
    case Fifth:
        // Level 7 costs 1.4.
        return level * 0.2;
    case Training:
        return 100;
    case TrainingDamage:
        return 400;
    case Totem:
        // At level 13, 2.6 rounds to 3, and 100 more makes 103.
        return std::round(level * 0.2) + 100;
    case TotemPower:
        // Equals the Totem price 3000 levels further on: level 13 gives 602.6, rounded to 603, and
        // 100 more makes 703.
        return std::round((level + 3000) * 0.2) + 100;
    case Thousandth:
        // Rises by 1 in 1000 levels: level 500 costs 2.5.
        return level / 1000 + 2;
    case ThousandthPower:
        // The same line, 2000 levels further up: level 500 costs 4.5.
        return (level + 2000) / 1000 + 2;
    }
    // Reached by a number that is no enumerator, since each case returns. Without a default case,
    // compilers can warn about a new formula that has no case yet.
    return 0;
}

} // namespace lantern
