// Products and passes: what stands on the card must be in the box, and the box must be worth its price.
#include "Checker.h"
#include "core/constants/Dungeons.h"
#include "core/constants/Events.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace lantern {

namespace {

// The money of the shelves with small cards.
const std::map<ShopType, ShopBuyType> ShelfMoney = {{ShopType::MILEAGE, ShopBuyType::MILEAGE},
                                                    {ShopType::CLOVER, ShopBuyType::CLOVER},
                                                    {ShopType::GOLDEN_KEY, ShopBuyType::GOLDEN_KEY},
                                                    {ShopType::GOODS, ShopBuyType::CRYSTAL},
                                                    {ShopType::DICE_POINT, ShopBuyType::DICE_POINT},
                                                    {ShopType::GUILD_COIN, ShopBuyType::GUILD_COIN},
                                                    {ShopType::REPEAT_EVENT, ShopBuyType::REPEAT_EVENT},
                                                    {ShopType::DAILY_DUNGEON_COIN, ShopBuyType::DAILY_DUNGEON_COIN}};
const std::set<ShopType> LargeCards = {ShopType::PACKAGE, ShopType::CRYSTAL, ShopType::GROW, ShopType::SPECIAL_SHOP};

constexpr int AdvertRemoval = 50001;
constexpr int NameChange = 50210;
const std::map<int, GoodsType> MonthlyProducts = {{GameConstants::ProductIdMonthHotTime, GoodsType::MONTH_HOTTIME},
                                                  {GameConstants::ProductIdMonthCrystal, GoodsType::MONTH_CRYSTAL},
                                                  {GameConstants::ProductIdMonthDungeon, GoodsType::MONTH_DUNGEON}};

// Updates open these products again. Only they may end.
bool IsReopened(int id)
{
    constexpr std::pair<int, int> Ranges[] = {
        {51001, 51001}, {51004, 51004}, {51010, 51014}, {51025, 51028}, {51031, 51060}};
    return std::ranges::any_of(Ranges, [id](const auto& range) { return range.first <= id && id <= range.second; });
}

bool IsPass(int id)
{
    return !EnumName(static_cast<PassType>(id)).empty();
}

// The worth of one piece, in crystals. Goods without one are reported, and give NaN, which fails no further check.
double GetWorth(Checker& checker, std::string_view word, const std::string& place)
{
    const nlohmann::json& worth = checker.GetSources().GetWorth();
    if (const auto found = worth.find(word); found != worth.end() && found->is_number())
        return found->get<double>();
    checker.Fail(place, "worth.json lacks a number for \"{}\"", word);
    return std::nan("");
}

double GetWorth(Checker& checker, const RewardEntry& entry, const std::string& place)
{
    constexpr double StagesAnHour = 1800; // what a gold_stage reward counts
    const auto count = static_cast<double>(entry.GetMaxCount());
    switch (entry.GetGoodsType()) {
    case GoodsType::GOLD_STAGE:
        return GetWorth(checker, "gold_hours", place) * entry.GetGoodsId() / StagesAnHour;
    case GoodsType::CHAR:
        return GetWorth(checker, "char_myth", place) * count;
    case GoodsType::PET:
        return GetWorth(checker, "pet_myth", place) * count;
    default:
        return GetWorth(checker, GetGoodsInfo(entry.GetGoodsType()).key, place) * count;
    }
}

void CheckHonesty(Checker& checker, const ShopProductRow& row, const std::string& place)
{
    double worth = 0;
    if (row.GetProductType() == ShopType::PASS) {
        for (const PassLevelRow& step : checker.GetTables().GetPassRows().Find(static_cast<PassType>(row.GetId())))
            for (const RewardEntry& entry : step.GetPassRewards())
                worth += GetWorth(checker, entry, place);
    } else {
        for (const RewardEntry& entry : row.GetRewards())
            worth += GetWorth(checker, entry, place);
    }
    const double price = GetWorth(checker, "crystals for a cent", place) * row.GetBuyPrice();
    const double percent = 100 * worth / price;
    if (row.GetExtraValue() > percent || (percent < 100 && row.GetId() != AdvertRemoval))
        checker.Fail(place, "its badge says {} %, and it holds {:.0f} % of its price", row.GetExtraValue(), percent);
}

void CheckLimits(Checker& checker, const ShopProductRow& row, const std::string& place)
{
    const bool isGift = row.GetBuyType() == ShopBuyType::FREE || row.GetBuyType() == ShopBuyType::AD;
    const bool isLimited = row.GetLimitType() != ShopLimitType::NONE;
    if (isLimited != (row.GetLimitCount() > 0))
        checker.Fail(place, "its limit is {} {}", EnumName(row.GetLimitType()), row.GetLimitCount());
    if (isGift ? row.GetBuyPrice() != 0 || !isLimited || row.GetStage() != 0 : row.GetBuyPrice() < 1)
        checker.Fail(place, "it is sold for {} {}", row.GetBuyPrice(), EnumName(row.GetBuyType()));
    if ((IsPass(row.GetId()) || row.GetId() == AdvertRemoval || row.GetId() == NameChange) && !isLimited)
        checker.Fail(place, "it needs a limit, which records that it was bought");
    if (row.GetDate() != 0 && !IsReopened(row.GetId()))
        checker.Fail(place, "an offer that ends needs an id that updates open again");
}

// What the card of its shelf can show.
void CheckCard(Checker& checker, const ShopProductRow& row, const std::string& place)
{
    const RewardList& rewards = row.GetRewards();
    const ShopBuyType money = row.GetBuyType();
    if (LargeCards.contains(row.GetProductType())) {
        constexpr std::size_t Places = 4;
        if (rewards.size() > Places || (money != ShopBuyType::FREE && money != ShopBuyType::CASH))
            checker.Fail(place, "a large card has {} places and takes no goods", Places);
    } else if (const auto shelf = ShelfMoney.find(row.GetProductType()); shelf != ShelfMoney.end()) {
        if (rewards.size() != 1 || (money != ShopBuyType::FREE && money != ShopBuyType::AD && money != shelf->second))
            checker.Fail(place, "a small card shows one reward and takes the money of its shelf");
        if (rewards[0].GetGoodsType() == GoodsType::GOLD_STAGE && row.GetLimitCount() != 1)
            checker.Fail(place, "several at once would pay only one");
    } else if (row.GetProductType() == ShopType::MONTH) {
        const auto product = MonthlyProducts.find(row.GetId());
        if (product == MonthlyProducts.end() || rewards[0].GetGoodsType() != product->second ||
            row.GetLimitType() != ShopLimitType::MONTH_PACK)
            checker.Fail(place, "it isn't a monthly product");
    } else if (row.GetProductType() != ShopType::PASS || !IsPass(row.GetId()) ||
               rewards[0].GetGoodsId() != row.GetId()) {
        checker.Fail(place, "nothing like it belongs on shelf {}", EnumName(row.GetProductType()));
    }
}

void CheckProducts(Checker& checker)
{
    std::set<int> ids;
    for (const ShopType shelf : EnumMembers<ShopType>())
        for (const ShopProductRow& row : checker.GetTables().GetShopProducts(shelf)) {
            const std::string place = fmt::format("Shop {}", row.GetId());
            if (!ids.insert(row.GetId()).second)
                checker.Fail(place, "another product has this id");
            checker.NeedText(row.GetId(), place);
            if (row.GetSubTextId() != 0)
                checker.NeedText(row.GetSubTextId(), place);
            checker.NeedRewards(row.GetRewards(), place);
            const auto isEmpty = [](const RewardEntry& entry) { return entry.GetMinCount() < 1; };
            if (row.GetRewards().empty() || std::ranges::any_of(row.GetRewards(), isEmpty)) {
                checker.Fail(place, "it holds nothing");
                continue;
            }
            CheckLimits(checker, row, place);
            CheckCard(checker, row, place);
            if (row.GetBuyType() == ShopBuyType::CASH)
                CheckHonesty(checker, row, place);
        }

    std::set<int> needed = {AdvertRemoval, NameChange};
    for (const auto& [id, goods] : MonthlyProducts)
        needed.insert(id);
    for (const PassType pass : EnumMembers<PassType>())
        needed.insert(ToInt(pass));
    for (const int id : needed)
        if (!ids.contains(id))
            checker.Fail("Shop", "product {} is missing", id);

    constexpr int NamePrice = 99; // which the name screen takes
    const ShopProductRow* name = checker.GetTables().GetShopProduct(NameChange);
    if (name && (name->GetBuyPrice() != NamePrice || name->GetRewards()[0].GetGoodsType() != GoodsType::NICKNAME))
        checker.Fail(fmt::format("Shop {}", NameChange), "the name screen takes {} mileage for a name", NamePrice);
}

// --- passes ---

std::size_t CountSteps(PassType type)
{
    if (type == PassType::SEVENDAY)
        return GameConstants::SevenDayCount;
    return type >= PassType::EVENT_DUNGEON01 ? GameConstants::EventDungeonStageCount : 20;
}

// Level and stage passes promise their crystals on the screen, and follow each other without a gap.
void CheckLadderPass(Checker& checker, PassType type, const TableRows<PassLevelRow>& steps, const std::string& place)
{
    constexpr int PassLength = 400; // levels or stages
    const int tier = (ToInt(type) - ToInt(PassType::LEVEL1)) % GameConstants::PassTabCount;
    std::int64_t crystals = 0;
    for (const PassLevelRow& step : steps)
        for (const RewardList* rewards : {&step.GetFreeRewards(), &step.GetPassRewards()})
            for (const RewardEntry& entry : *rewards)
                crystals += entry.GetGoodsType() == GoodsType::CRYSTAL ? entry.GetMaxCount() : 0;
    const int promised = tier == 0 ? 40'000 : tier < 3 ? 130'000 : 260'000;
    if (crystals != promised)
        checker.Fail(place, "the screen promises {} crystals, the rows hold {}", promised, crystals);
    if (steps.front().GetValue() <= PassLength * tier || steps.back().GetValue() > PassLength * (tier + 1))
        checker.Fail(place, "it goes from {} to {}", steps.front().GetValue(), steps.back().GetValue());
}

void CheckPasses(Checker& checker)
{
    const auto fits = [](const GoodsInfo& goods) {
        return goods.type != GoodsType::RELIC && goods.type != GoodsType::COSTUME && goods.type != GoodsType::PASS &&
               goods.type != GoodsType::GOLD;
    };
    for (const PassType type : EnumMembers<PassType>()) {
        const std::string place = fmt::format("Pass {}", EnumName(type));
        const TableRows<PassLevelRow>& steps = checker.GetTables().GetPassRows().Find(type);
        if (steps.size() != CountSteps(type)) {
            checker.Fail(place, "{} steps instead of {}", steps.size(), CountSteps(type));
            continue;
        }
        const auto rises = [](const PassLevelRow& step, const PassLevelRow& next) {
            return next.GetValue() <= step.GetValue();
        };
        if (std::ranges::adjacent_find(steps, rises) != steps.end())
            checker.Fail(place, "its goals don't rise");
        const bool countsDays = type == PassType::SEVENDAY || type == PassType::ATTEND;
        if (countsDays && (steps.front().GetValue() != 0 || steps.back().GetValue() + 1u != steps.size()))
            checker.Fail(place, "it has no step for each day from 0");
        for (const PassLevelRow& step : steps) {
            const std::string goal = fmt::format("{}, goal {}", place, step.GetValue());
            checker.NeedRewards(step.GetFreeRewards(), 1, goal, fits);
            checker.NeedRewards(step.GetPassRewards(), 1, goal, fits);
        }
        if (type <= PassType::STAGE10)
            CheckLadderPass(checker, type, steps, place);
    }
}

} // namespace

void CheckShop(Checker& checker)
{
    CheckProducts(checker);
    CheckPasses(checker);
}

} // namespace lantern
