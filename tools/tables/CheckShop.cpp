// Checks products and passes: contents have to match the cards of the shop and be worth the price.
#include "Checker.h"
#include "core/constants/Dungeons.h"
#include "core/constants/Events.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace lantern {

namespace {

// Currencies of the categories with small cards.
const std::map<ShopType, ShopBuyType> CategoryCurrencies = {
    {ShopType::MILEAGE, ShopBuyType::MILEAGE},
    {ShopType::CLOVER, ShopBuyType::CLOVER},
    {ShopType::GOLDEN_KEY, ShopBuyType::GOLDEN_KEY},
    {ShopType::GOODS, ShopBuyType::CRYSTAL},
    {ShopType::DICE_POINT, ShopBuyType::DICE_POINT},
    {ShopType::GUILD_COIN, ShopBuyType::GUILD_COIN},
    {ShopType::REPEAT_EVENT, ShopBuyType::REPEAT_EVENT},
    {ShopType::DAILY_DUNGEON_COIN, ShopBuyType::DAILY_DUNGEON_COIN}};
// Products of these categories may hold up to four rewards, but sell only for money or free.
// CheckCard looks here first, then in CategoryCurrencies; a category in neither has to be MONTH or
// PASS, or its products are reported.
const std::set<ShopType> LargeCards = {ShopType::PACKAGE, ShopType::CRYSTAL, ShopType::GROW, ShopType::SPECIAL_SHOP};

// CheckExtraValue lets this product be worth less than its price, but still compares its badge
// with the contents.
constexpr int AdvertRemoval = 50001;
constexpr int NameChange = 50210;
// Goods type that the first reward of each monthly product must have. CheckProducts also requires
// a product for every id here.
const std::map<int, GoodsType> MonthlyProducts = {{GameConstants::ProductIdMonthHotTime, GoodsType::MONTH_HOTTIME},
                                                  {GameConstants::ProductIdMonthCrystal, GoodsType::MONTH_CRYSTAL},
                                                  {GameConstants::ProductIdMonthDungeon, GoodsType::MONTH_DUNGEON}};

// Products that updates offer again, by ResetOldData in PlayerLoader.cpp. Only these may have an end date.
bool IsRenewable(int id)
{
    // Both ends count: 51014 is renewable, 51015 isn't. A new range has to be added here before
    // its products can have an end date.
    constexpr std::pair<int, int> Ranges[] = {
        {51001, 51001}, {51004, 51004}, {51010, 51014}, {51025, 51028}, {51031, 51060}};
    return std::ranges::any_of(Ranges, [id](const auto& range) { return range.first <= id && id <= range.second; });
}

bool IsPass(int id)
{
    // Pass products use the value of their PassType as product id, so an id is a pass if the enum
    // has a name for it.
    return !EnumName(static_cast<PassType>(id)).empty();
}

// Value of one unit in crystals. Reports missing values and returns NaN, which passes all further checks.
double GetValue(Checker& checker, std::string_view key, const std::string& location)
{
    const nlohmann::json& worth = checker.GetSources().GetWorth();
    if (const auto found = worth.find(key); found != worth.end() && found->is_number())
        return found->get<double>();
    checker.Fail(location, "worth.json lacks a number for \"{}\"", key);
    return std::nan("");
}

// Uses the upper end of a random amount, so products with a range are valued at their best result.
double GetValue(Checker& checker, const RewardEntry& entry, const std::string& location)
{
    constexpr double StagesAnHour = 1800; // of a gold_stage reward
    const auto count = static_cast<double>(entry.GetMaxCount());
    switch (entry.GetGoodsType()) {
    case GoodsType::GOLD_STAGE:
        // The id of a gold_stage reward is a number of stages, and its count is ignored: an id of
        // 3600 is worth two gold_hours.
        return GetValue(checker, "gold_hours", location) * entry.GetGoodsId() / StagesAnHour;
    case GoodsType::CHAR:
        return GetValue(checker, "char_myth", location) * count;
    case GoodsType::PET:
        return GetValue(checker, "pet_myth", location) * count;
    default:
        return GetValue(checker, GetGoodsInfo(entry.GetGoodsType()).key, location) * count;
    }
}

void CheckExtraValue(Checker& checker, const ShopProductRow& row, const std::string& location)
{
    double value = 0;
    // The own reward of a pass product only names the pass, so its value is the sum over the steps
    // of that pass. Free rewards are left out, since they don't come from the purchase.
    if (row.GetProductType() == ShopType::PASS) {
        for (const PassLevelRow& step : checker.GetTables().GetPassRows().Find(static_cast<PassType>(row.GetId())))
            for (const RewardEntry& entry : step.GetPassRewards())
                value += GetValue(checker, entry, location);
    } else {
        for (const RewardEntry& entry : row.GetRewards())
            value += GetValue(checker, entry, location);
    }
    // Cash prices are in cents, so this is what the same money buys in crystals. A price of 0
    // makes the percentage infinite or NaN, which isn't reported below; CheckLimits has already
    // reported the price.
    const double price = GetValue(checker, "crystals for a cent", location) * row.GetBuyPrice();
    const double percent = 100 * value / price;
    // With contents worth 5000 crystals and a price worth 2500, percent is 200: a badge of 200
    // passes, 201 fails. Comparisons with NaN are false, so a missing worth gives only the errors
    // from GetValue.
    if (row.GetExtraValue() > percent || (percent < 100 && row.GetId() != AdvertRemoval))
        checker.Fail(location, "its badge promises {} %, but its contents are worth {:.0f} % of the price",
                     row.GetExtraValue(), percent);
}

void CheckLimits(Checker& checker, const ShopProductRow& row, const std::string& location)
{
    const bool isGift = row.GetBuyType() == ShopBuyType::FREE || row.GetBuyType() == ShopBuyType::AD;
    const bool isLimited = row.GetLimitType() != ShopLimitType::NONE;
    if (isLimited != (row.GetLimitCount() > 0))
        checker.Fail(location, "its limit is {} {}", EnumName(row.GetLimitType()), row.GetLimitCount());
    // Gifts need a price of 0, a limit and no stage; other products need a price of at least 1.
    // The conditional operator binds weaker than ||, so the three gift conditions belong together.
    if (isGift ? row.GetBuyPrice() != 0 || !isLimited || row.GetStage() != 0 : row.GetBuyPrice() < 1)
        checker.Fail(location, "it is sold for {} {}", row.GetBuyPrice(), EnumName(row.GetBuyType()));
    if ((IsPass(row.GetId()) || row.GetId() == AdvertRemoval || row.GetId() == NameChange) && !isLimited)
        checker.Fail(location, "it needs a limit, which records that it was bought");
    if (row.GetDate() != 0 && !IsRenewable(row.GetId()))
        checker.Fail(location, "it can't have an end date; use an id from 51031 to 51060 for that");
    checker.RequireDate(row.GetDate(), location);
}

// Checks that the card of the category can show the product.
void CheckCard(Checker& checker, const ShopProductRow& row, const std::string& location)
{
    // CheckProducts calls this only for products with at least one reward, which makes the
    // accesses to rewards[0] below valid.
    const RewardList& rewards = row.GetRewards();
    const ShopBuyType currency = row.GetBuyType();
    if (LargeCards.contains(row.GetProductType())) {
        constexpr std::size_t MaxRewards = 4;
        if (rewards.size() > MaxRewards || (currency != ShopBuyType::FREE && currency != ShopBuyType::CASH))
            checker.Fail(location, "a large card shows up to {} rewards, for money or free", MaxRewards);
    } else if (const auto category = CategoryCurrencies.find(row.GetProductType());
               category != CategoryCurrencies.end()) {
        if (rewards.size() != 1 ||
            (currency != ShopBuyType::FREE && currency != ShopBuyType::AD && currency != category->second))
            checker.Fail(location, "a small card shows one reward, for the currency of its category");
        if (rewards[0].GetGoodsType() == GoodsType::GOLD_STAGE && row.GetLimitCount() != 1)
            checker.Fail(location, "stage gold needs a limit of 1, since buying several would grant only one");
    } else if (row.GetProductType() == ShopType::MONTH) {
        const auto product = MonthlyProducts.find(row.GetId());
        if (product == MonthlyProducts.end() || rewards[0].GetGoodsType() != product->second ||
            row.GetLimitType() != ShopLimitType::MONTH_PACK)
            checker.Fail(location, "it isn't a monthly product");
    } else if (row.GetProductType() != ShopType::PASS || !IsPass(row.GetId()) ||
               rewards[0].GetGoodsId() != row.GetId()) {
        // Reached by categories without a card above, and by pass products whose id isn't a
        // PassType or whose first reward names another pass than the product itself.
        checker.Fail(location, "unsupported product for category {}", EnumName(row.GetProductType()));
    }
}

void CheckProducts(Checker& checker)
{
    // Collected over all categories, because the same id in two categories is a duplicate as well.
    std::set<int> ids;
    for (const ShopType category : EnumMembers<ShopType>())
        for (const ShopProductRow& row : checker.GetTables().GetShopProducts(category)) {
            const std::string location = fmt::format("Shop {}", row.GetId());
            if (!ids.insert(row.GetId()).second)
                checker.Fail(location, "another product has this id");
            // The product id doubles as a text id. The second text is optional, with 0 for none.
            checker.RequireText(row.GetId(), location);
            if (row.GetSubTextId() != 0)
                checker.RequireText(row.GetSubTextId(), location);
            checker.CheckRewards(row.GetRewards(), location);
            const auto isEmpty = [](const RewardEntry& entry) { return entry.GetMinCount() < 1; };
            // A reward that may turn out as 0 counts as empty here, though CheckRewards accepts
            // it. Skipping the rest keeps CheckCard from reading a first reward that doesn't
            // exist.
            if (row.GetRewards().empty() || std::ranges::any_of(row.GetRewards(), isEmpty)) {
                checker.Fail(location, "it is empty");
                continue;
            }
            CheckLimits(checker, row, location);
            CheckCard(checker, row, location);
            if (row.GetBuyType() == ShopBuyType::CASH)
                CheckExtraValue(checker, row, location);
        }

    std::set<int> needed = {AdvertRemoval, NameChange};
    for (const auto& [id, goods] : MonthlyProducts)
        needed.insert(id);
    for (const PassType pass : EnumMembers<PassType>())
        needed.insert(ToInt(pass));
    for (const int id : needed)
        if (!ids.contains(id))
            checker.Fail("Shop", "product {} is missing", id);

    constexpr int NamePrice = 99; // hard-coded in the name screen
    const ShopProductRow* name = checker.GetTables().GetShopProduct(NameChange);
    if (name && (name->GetBuyPrice() != NamePrice || name->GetRewards()[0].GetGoodsType() != GoodsType::NICKNAME))
        checker.Fail(fmt::format("Shop {}", NameChange), "the name screen needs a price of {} mileage and a nickname",
                     NamePrice);
}

// --- passes ---

std::size_t CountSteps(PassType type)
{
    // Tested first, so the place of SEVENDAY in the enum doesn't matter. The comparison below does
    // depend on the order: every other type from EVENT_DUNGEON01 on gets the step count of event
    // dungeons.
    if (type == PassType::SEVENDAY)
        return GameConstants::SevenDayCount;
    return type >= PassType::EVENT_DUNGEON01 ? GameConstants::EventDungeonStageCount : 20;
}

// Level and stage passes have to contain the crystals that their screen promises, and to cover consecutive ranges.
void CheckProgressPass(Checker& checker, PassType type, const TableRows<PassLevelRow>& steps,
                       const std::string& location)
{
    constexpr int PassLength = 400; // levels or stages
    // Level and stage passes each fill runs of PassTabCount enum values, so the remainder is the
    // position within a run. A new type inserted between them would shift the tiers.
    const int tier = (ToInt(type) - ToInt(PassType::LEVEL1)) % GameConstants::PassTabCount;
    std::int64_t crystals = 0;
    for (const PassLevelRow& step : steps)
        for (const RewardList* rewards : {&step.GetFreeRewards(), &step.GetPassRewards()})
            for (const RewardEntry& entry : *rewards)
                crystals += entry.GetGoodsType() == GoodsType::CRYSTAL ? entry.GetMaxCount() : 0;
    // Tier 0 promises 40,000, tiers 1 and 2 promise 130,000 and higher ones 260,000, over free and
    // paid rewards together. The sum has to match exactly.
    const int promised = tier == 0 ? 40'000 : tier < 3 ? 130'000 : 260'000;
    if (crystals != promised)
        checker.Fail(location, "the screen promises {} crystals, the rows hold {}", promised, crystals);
    // CheckPasses has made sure of the number of rows and reports goals that don't rise, so
    // looking at both ends is enough. Tier 2 has to stay within 801 to 1200.
    if (steps.front().GetValue() <= PassLength * tier || steps.back().GetValue() > PassLength * (tier + 1))
        checker.Fail(location, "it goes from {} to {}", steps.front().GetValue(), steps.back().GetValue());
}

void CheckPasses(Checker& checker)
{
    const auto isAllowed = [](const GoodsInfo& goods) {
        return goods.type != GoodsType::RELIC && goods.type != GoodsType::COSTUME && goods.type != GoodsType::PASS &&
               goods.type != GoodsType::GOLD;
    };
    for (const PassType type : EnumMembers<PassType>()) {
        const std::string location = fmt::format("Pass {}", EnumName(type));
        const TableRows<PassLevelRow>& steps = checker.GetTables().GetPassRows().Find(type);
        // The checks below read the first and last step and rely on the count, so a pass with a
        // wrong count is skipped after one error.
        if (steps.size() != CountSteps(type)) {
            checker.Fail(location, "{} steps instead of {}", steps.size(), CountSteps(type));
            continue;
        }
        // True for equal goals too, so 20, 40, 40 is reported.
        const auto isNotRising = [](const PassLevelRow& step, const PassLevelRow& next) {
            return next.GetValue() <= step.GetValue();
        };
        if (std::ranges::adjacent_find(steps, isNotRising) != steps.end())
            checker.Fail(location, "its goals don't rise");
        const bool countsDays = type == PassType::SEVENDAY || type == PassType::ATTEND;
        // Together with rising goals, the two ends are enough: five rising whole numbers from 0 to
        // 4 can only be 0, 1, 2, 3, 4.
        if (countsDays && (steps.front().GetValue() != 0 || steps.back().GetValue() + 1u != steps.size()))
            checker.Fail(location, "it has no step for each day from 0");
        for (const PassLevelRow& step : steps) {
            const std::string goal = fmt::format("{}, goal {}", location, step.GetValue());
            checker.CheckRewards(step.GetFreeRewards(), 1, goal, isAllowed);
            checker.CheckRewards(step.GetPassRewards(), 1, goal, isAllowed);
        }
        // Relies on the level and stage passes coming first in the enum, with STAGE10 as the last
        // of them.
        if (type <= PassType::STAGE10)
            CheckProgressPass(checker, type, steps, location);
    }
}

} // namespace

void CheckShop(Checker& checker)
{
    CheckProducts(checker);
    CheckPasses(checker);
}

} // namespace lantern
