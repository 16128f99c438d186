// Validates the data tables beyond what loading checks, such as difficulty curves, the value of products and missing
// texts. Each check reports errors of some tables.
#pragma once

#include "core/GoodsInfo.h"
#include "core/Reward.h"
#include "Sources.h"
#include "tables/TableManager.h"

#include <fmt/format.h>
#include <functional>
#include <set>
#include <span>
#include <string>
#include <vector>

namespace lantern {

class Checker
{
public:
    explicit Checker(const Sources& sources) : m_sources(sources) {}

    // Runs all checks, prints the errors and returns their number.
    int Run();

    template <class... Values>
    void Fail(const std::string& location, fmt::format_string<Values...> problem, Values&&... values)
    {
        AddError(location, fmt::format(problem, std::forward<Values>(values)...));
    }

    const TableManager& GetTables() const { return m_tables; }
    const Sources& GetSources() const { return m_sources; }

    // --- rules for several tables ---

    void RequireText(int id, const std::string& location);
    void RequireCharacter(int id, const std::string& location);
    void RequireDate(int date, const std::string& location); // yyyymmdd; 0: none
    // Goods of this type with this id exist, and players can own them.
    bool Exists(GoodsType type, int id) const;
    // Rates have to add up to 100, or some draws would give nothing.
    void CheckRates(std::span<const float> rates, const std::string& location);
    // Requires `count` rewards with valid amounts and ids, of goods that `isAllowed` accepts.
    void CheckRewards(const RewardList& rewards, std::size_t count, const std::string& location,
                      const std::function<bool(const GoodsInfo&)>& isAllowed);
    void CheckRewards(const RewardList& rewards, const std::string& location); // any number of any goods
    // Difficulty curve: each stage has to be harder than the one before, but not by too much.
    void CheckDifficulty(const std::vector<int>& stages, const std::string& location);
    template <class Rows>
    void RequireConsecutiveIds(int first, const Rows& rows, const std::string& table)
    {
        for (const auto& row : rows)
            if (row.GetId() != first++)
                return Fail(table, "the ids have a gap before {}", row.GetId());
    }

private:
    bool LoadTables();
    void AddError(const std::string& location, const std::string& problem);

    const Sources& m_sources;
    TableManager m_tables;
    int m_errorCount = 0;
};

void CheckHeroes(Checker& checker);      // heroes, monsters, skills, costumes and growth
void CheckCollections(Checker& checker); // pets, figures, relics, summons
void CheckDungeons(Checker& checker);
void CheckQuests(Checker& checker); // guide, story, quests, missions
void CheckEvents(Checker& checker); // events, notices, games of chance, servers, names
void CheckShop(Checker& checker);   // products and passes
void CheckTexts(Checker& checker);

} // namespace lantern
