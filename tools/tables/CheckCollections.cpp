// Checks pets, figures, relics, and the rates and banners of summons.
#include "Checker.h"
#include "core/constants/Chance.h"
#include "core/constants/Growth.h"
#include "core/constants/Party.h"

#include <algorithm>
#include <map>
#include <set>

namespace lantern {

namespace {

constexpr std::size_t RarityCount = GameConstants::TopRarity + 1;

void CheckRarity(Checker& checker, int rarity, const std::string& location)
{
    if (rarity < 0 || rarity > GameConstants::TopRarity)
        checker.Fail(location, "unknown rarity {}", rarity);
}

void CheckPets(Checker& checker)
{
    std::set<int> rarities;
    for (const PetData& row : checker.GetTables().GetPetRows()) {
        const std::string location = fmt::format("Pet {}", row.GetId());
        const bool hasSecond = row.GetStatType2() != BonusStatType::NONE;
        checker.RequireText(row.GetId(), location);
        CheckRarity(checker, row.GetRarity(), location);
        if (row.IsEnabled())
            rarities.insert(row.GetRarity());
        if (row.GetStatType() == BonusStatType::NONE || row.GetValue() <= 0 || hasSecond != (row.GetValue2() > 0))
            checker.Fail(location, "it raises {} by {} and {} by {}", EnumName(row.GetStatType()), row.GetValue(),
                         EnumName(row.GetStatType2()), row.GetValue2());
    }
    if (rarities.size() != RarityCount)
        checker.Fail("Pet", "one of the rarities has no pet");
}

void CheckFigures(Checker& checker)
{
    std::map<int, int> countByRarity;
    std::set<int> orders;
    for (const FigureRow& row : checker.GetTables().GetFigureRows()) {
        const std::string location = fmt::format("Figure {}", row.GetId());
        checker.RequireText(row.GetCharId(), location);
        CheckRarity(checker, row.GetRarity(), location);
        ++countByRarity[row.GetRarity()];
        orders.insert(row.GetOrder());
        if (row.GetGrade() < 0 || row.GetGrade() > 10 || row.GetValue() <= 0 || row.GetExp() <= 0)
            checker.Fail(location, "it is of grade {} and gives {} % for {} EXP", row.GetGrade(), row.GetValue(),
                         row.GetExp());
    }
    const int count = static_cast<int>(checker.GetTables().GetFigureRows().size());
    if (static_cast<int>(orders.size()) != count || *orders.begin() != 0 || *orders.rbegin() != count - 1)
        checker.Fail("Figure", "the order doesn't go from 0 to {}", count - 1);
    for (int rarity = 0; rarity <= GameConstants::TopRarity; ++rarity)
        if (countByRarity[rarity] < (rarity < GameConstants::TopRarity ? GameConstants::FigureCardStep : 1))
            checker.Fail("Figure", "{} of rarity {} are too few to combine", countByRarity[rarity], rarity);
}

void CheckRelics(Checker& checker)
{
    std::map<RelicEffectType, float> maxBonuses; // with all relics at their highest level
    for (const RelicRow& row : checker.GetTables().GetRelicRows(RelicType::RELIC)) {
        const std::string location = fmt::format("Relic {}", row.GetId());
        checker.RequireText(row.GetId(), location);
        maxBonuses[row.GetEffectType()] += row.GetValue() * static_cast<float>(row.GetLevelMax());
        if (std::ranges::count(EnumMembers<RelicEffectType>(), row.GetEffectType()) == 0 || row.GetRarity() < 0 ||
            row.GetRarity() > GameConstants::TopRarity)
            checker.Fail(location, "effect {} of rarity {}", ToInt(row.GetEffectType()), row.GetRarity());
        if (row.GetValue() <= 0 || row.GetLevelMax() < 1 || row.GetLevelMax() > 999'999)
            checker.Fail(location, "{} % up to level {}", row.GetValue(), row.GetLevelMax());
    }
    // At 100 per cent, growth would be free, and monsters would have no stats.
    const std::pair<RelicEffectType, float> limits[] = {{RelicEffectType::GOLD_SAIL, 90},
                                                        {RelicEffectType::MONSTER_ATK_REDUCE, 50},
                                                        {RelicEffectType::MONSTER_DEF_REDUCE, 50},
                                                        {RelicEffectType::MONSTER_HP_REDUCE, 50}};
    for (const auto& [effect, limit] : limits)
        if (maxBonuses[effect] > limit)
            checker.Fail("Relic", "{} reaches {} % at the highest level", EnumName(effect), maxBonuses[effect]);
}

void CheckSummonLevels(Checker& checker)
{
    for (int level = 1; level <= GameConstants::SummonLevelMax; ++level) {
        const SummonRateRow& row = checker.GetTables().GetSummonRate(level);
        const std::string location = fmt::format("SummonRate {}", level);
        if (row.GetLevel() != level) {
            checker.Fail(location, "it is missing");
            continue;
        }
        checker.CheckRates(row.GetRates(), location);
        if (row.GetCount() < 1)
            checker.Fail(location, "its count is {}", row.GetCount());
        if (!checker.Exists(GoodsType::CHAR, row.GetRewardChar()))
            checker.Fail(location, "unknown hero {}", row.GetRewardChar());
        if (!checker.Exists(GoodsType::PET, row.GetRewardPet()))
            checker.Fail(location, "unknown pet {}", row.GetRewardPet());
    }
}

// Banners may only feature cards of the top rarity.
bool HasTopRarity(const Checker& checker, SummonType type, int id)
{
    if (type == SummonType::CHAR)
        return checker.Exists(GoodsType::CHAR, id) &&
               checker.GetTables().GetCharacter(id).GetRarity() == GameConstants::TopRarity;
    return checker.Exists(GoodsType::PET, id) &&
           checker.GetTables().GetPetRow(id).GetRarity() == GameConstants::TopRarity;
}

void CheckBanner(Checker& checker, const SummonPickUpRow& row)
{
    const std::string location = fmt::format("SummonPickUp {} {}", EnumName(row.GetType()), row.GetId());
    checker.RequireDate(row.GetDate(), location);
    if (row.GetId() == 1) {
        if (!row.GetPickUpIds().empty() || !row.GetChoices().empty())
            checker.Fail(location, "the standing banner must not feature anything");
        return;
    }
    if (row.GetPickUpIds().empty())
        checker.Fail(location, "it features nothing");
    std::set<int> cards(row.GetPickUpIds().begin(), row.GetPickUpIds().end());
    int threshold = 0;
    for (const SummonPickUpChoice& choice : row.GetChoices()) {
        if (choice.GetThreshold() <= std::exchange(threshold, choice.GetThreshold()))
            checker.Fail(location, "its steps don't rise at {}", threshold);
        cards.insert(choice.GetRewardId());
        if (choice.GetRewardCount() < 1)
            checker.Fail(location, "its step at {} gives nothing", threshold);
    }
    for (const int id : cards)
        if (!HasTopRarity(checker, row.GetType(), id))
            checker.Fail(location, "{} isn't a {} of the top rarity", id,
                         row.GetType() == SummonType::CHAR ? "hero" : "pet");
    if (threshold != GameConstants::PickUpStepLimit)
        checker.Fail(location, "its last step is at {} instead of {}", threshold, GameConstants::PickUpStepLimit);
}

} // namespace

void CheckCollections(Checker& checker)
{
    CheckPets(checker);
    CheckFigures(checker);
    CheckRelics(checker);
    CheckSummonLevels(checker);
    for (const SummonType type : EnumMembers<SummonType>()) {
        if (!checker.GetTables().GetSummonPickUp(type, 1))
            checker.Fail("SummonPickUp", "the standing banner of {} is missing", EnumName(type));
        for (const SummonPickUpRow* banner : checker.GetTables().GetSummonPickUps(type))
            CheckBanner(checker, *banner);
    }
}

} // namespace lantern
