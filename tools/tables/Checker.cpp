/*
 * Loads the data tables, runs the checks on them and counts the errors. Run first has LoadTables
 * load each table on its own to collect errors; the checks start only if there were none, and then
 * read the complete tables from m_tables. A problem doesn't stop a check: Fail formats the text,
 * and AddError prints it and raises m_errorCount, which Run returns. The remaining methods are
 * rules that several checks share.
 */
#include "Checker.h"

#include "core/Random.h"
#include "Strength.h"
#include "tables/TableRow.h"

#include <algorithm>
#include <chrono>
#include <cmath>

namespace lantern {

int Checker::Run()
{
    if (LoadTables())
        for (const auto check :
             {CheckHeroes, CheckCollections, CheckDungeons, CheckQuests, CheckEvents, CheckShop, CheckTexts})
            check(*this);
    return m_errorCount;
}

// Reports the first error of every table that doesn't load. The other checks need complete tables.
bool Checker::LoadTables()
{
    for (const std::string_view name : TableNames) {
        // Gives the real content for one table and an empty array for the others, so an error
        // belongs to that table, and one broken table doesn't hide errors in the next.
        const auto source = [&](std::string_view table) {
            return table == name ? m_sources.GetTable(name).dump() : std::string("[]");
        };
        try {
            TableManager().Load(LanguageType::ENG, source, name != "Text");
        } catch (const TableError& error) {
            AddError("", error.what());
        }
    }
    if (m_errorCount > 0)
        return false;
    m_tables.Load(LanguageType::ENG, [&](std::string_view table) { return m_sources.GetTable(table).dump(); });
    return true;
}

void Checker::AddError(const std::string& location, const std::string& problem)
{
    ++m_errorCount;
    fmt::print("{}{}{}\n", location, location.empty() ? "" : ": ", problem);
}

void Checker::RequireText(int id, const std::string& location)
{
    // The first list is the one that CheckTexts treats as English.
    if (!m_sources.GetTexts().front().texts.contains(id))
        Fail(location, "unknown text {}", id);
}

void Checker::RequireCharacter(int id, const std::string& location)
{
    if (!m_tables.GetCharacters().Find(id))
        Fail(location, "unknown character {}", id);
}

void Checker::RequireDate(int date, const std::string& location)
{
    using namespace std::chrono;
    const bool hasEightDigits = date >= 10000000 && date <= 99999999;
    const year_month_day parts(year(date / 10000), month(date / 100 % 100), day(date % 100));
    // 20240229 splits into 2024, 2 and 29 and passes, while ok() rejects 20230229. The digit check
    // is needed as well, since 50101 would pass as 1 January of the year 5.
    if (date != 0 && !(hasEightDigits && parts.ok()))
        Fail(location, "{} isn't a date", date);
}

bool Checker::Exists(GoodsType type, int id) const
{
    const auto hasId = [id](const auto& row) { return row.GetId() == id; };
    switch (type) {
    case GoodsType::CHAR: {
        const CharacterRow* hero = m_tables.GetCharacters().Find(id);
        return hero && hero->IsPlayer();
    }
    case GoodsType::PET: {
        const PetData* pet = m_tables.GetPetRows().Find(id);
        return pet && pet->IsEnabled();
    }
    case GoodsType::FIGURE:
        return m_tables.GetFigureRows().Find(id);
    case GoodsType::RELIC:
        return std::ranges::any_of(m_tables.GetRelicRows(RelicType::RELIC), hasId);
    case GoodsType::COSTUME:
        return std::ranges::any_of(m_tables.GetCostumeRows(), [&](const auto& group) {
            return std::ranges::any_of(group.second,
                                       [&](const CostumeRow& row) { return hasId(row) && row.IsEnabled(); });
        });
    case GoodsType::PASS:
        return m_tables.GetShopProduct(id);
    default:
        // Other types aren't looked up in a table. For GOLD_STAGE, for example, the id is a number
        // of stages and not a key.
        return id > 0;
    }
}

void Checker::CheckRates(std::span<const float> rates, const std::string& location)
{
    float sum = 0;
    for (const float rate : rates)
        sum += rate;
    // An empty list adds up to 0 and is reported before ranges::min, which needs at least one
    // element, is reached. The second condition catches rates such as 110 and -10, which do add up
    // to 100.
    if (std::abs(sum - 100) >= RateRoundingError || std::ranges::min(rates) < 0)
        Fail(location, "the chances add up to {} instead of 100", sum);
}

void Checker::CheckRewards(const RewardList& rewards, const std::string& location)
{
    for (const RewardEntry& entry : rewards) {
        const GoodsInfo& goods = GetGoodsInfo(entry.GetGoodsType());
        // An amount of 0 is valid here; CheckProducts is stricter with products.
        if (entry.GetMinCount() < 0 || entry.GetMaxCount() < entry.GetMinCount())
            Fail(location, "invalid amount: from {} to {} {}", entry.GetMinCount(), entry.GetMaxCount(), goods.key);
        if (goods.hasId && !Exists(goods.type, entry.GetGoodsId()))
            Fail(location, "unknown {} {}", goods.key, entry.GetGoodsId());
    }
}

void Checker::CheckRewards(const RewardList& rewards, std::size_t count, const std::string& location,
                           const std::function<bool(const GoodsInfo&)>& isAllowed)
{
    CheckRewards(rewards, location);
    if (rewards.size() != count)
        Fail(location, "it has {} rewards instead of {}", rewards.size(), count);
    for (const RewardEntry& entry : rewards)
        if (!isAllowed(GetGoodsInfo(entry.GetGoodsType())))
            Fail(location, "{} isn't allowed here", GetGoodsInfo(entry.GetGoodsType()).key);
}

void Checker::CheckDifficulty(const std::vector<int>& stages, const std::string& location)
{
    constexpr double MaxGrowth = 2.2;
    for (std::size_t step = 1; step < stages.size(); ++step) {
        const double growth = GetStrength(stages[step]) / GetStrength(stages[step - 1]);
        // Both limits are excluded: equal strength fails, and so does a growth of exactly
        // MaxGrowth. With fewer than two stages there is nothing to compare.
        if (growth <= 1 || growth >= MaxGrowth)
            Fail(fmt::format("{}, step {}", location, step),
                 "its enemies are {:.2f} times as strong as on the step before", growth);
    }
}

} // namespace lantern
