#include "Checker.h"

#include "Strength.h"
#include "tables/TableRow.h"

#include <algorithm>

namespace lantern {

int Checker::Run()
{
    if (LoadTables())
        for (const auto check :
             {CheckHeroes, CheckCollections, CheckDungeons, CheckQuests, CheckEvents, CheckShop, CheckTexts})
            check(*this);
    return m_faultCount;
}

// Reports the first fault of every table that doesn't load. Only whole tables are worth a closer look.
bool Checker::LoadTables()
{
    for (const std::string_view name : TableNames) {
        const auto source = [&](std::string_view table) {
            return table == name ? m_sources.GetTable(name).dump() : std::string("[]");
        };
        try {
            TableManager().Load(LanguageType::ENG, source, name != "Text");
        } catch (const TableError& error) {
            AddFault("", error.what());
        }
    }
    if (m_faultCount > 0)
        return false;
    m_tables.Load(LanguageType::ENG, [&](std::string_view table) { return m_sources.GetTable(table).dump(); });
    return true;
}

void Checker::AddFault(const std::string& place, const std::string& what)
{
    ++m_faultCount;
    fmt::print("{}{}{}\n", place, place.empty() ? "" : ": ", what);
}

void Checker::NeedText(int id, const std::string& place)
{
    if (!m_sources.GetTexts().front().texts.contains(id))
        Fail(place, "unknown text {}", id);
}

void Checker::NeedFighter(int id, const std::string& place)
{
    if (!m_tables.GetCharacters().Find(id))
        Fail(place, "unknown fighter {}", id);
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
        return id > 0;
    }
}

void Checker::NeedFullRates(std::span<const float> rates, const std::string& place)
{
    float sum = 0;
    for (const float rate : rates)
        sum += rate;
    if (sum != 100 || std::ranges::min(rates) < 0)
        Fail(place, "the chances add up to {}", sum);
}

void Checker::NeedRewards(const RewardList& rewards, const std::string& place)
{
    for (const RewardEntry& entry : rewards) {
        const GoodsInfo& goods = GetGoodsInfo(entry.GetGoodsType());
        if (entry.GetMinCount() < 0 || entry.GetMaxCount() < entry.GetMinCount())
            Fail(place, "it pays from {} to {} {}", entry.GetMinCount(), entry.GetMaxCount(), goods.key);
        if (goods.hasId && !Exists(goods.type, entry.GetGoodsId()))
            Fail(place, "unknown {} {}", goods.key, entry.GetGoodsId());
    }
}

void Checker::NeedRewards(const RewardList& rewards, std::size_t count, const std::string& place,
                          const std::function<bool(const GoodsInfo&)>& fits)
{
    NeedRewards(rewards, place);
    if (rewards.size() != count)
        Fail(place, "it has {} rewards instead of {}", rewards.size(), count);
    for (const RewardEntry& entry : rewards)
        if (!fits(GetGoodsInfo(entry.GetGoodsType())))
            Fail(place, "{} can't be paid or shown here", GetGoodsInfo(entry.GetGoodsType()).key);
}

void Checker::NeedSmoothClimb(const std::vector<int>& stages, const std::string& place)
{
    constexpr double Wall = 2.2;
    for (std::size_t step = 1; step < stages.size(); ++step) {
        const double growth = GetStrength(stages[step]) / GetStrength(stages[step - 1]);
        if (growth <= 1 || growth >= Wall)
            Fail(fmt::format("{}, step {}", place, step), "its enemies are {:.2f} times as strong as the last ones",
                 growth);
    }
}

} // namespace lantern
