// Rules for the game's data beyond what loading checks: no stage is too hard, no product gives less than its card
// promises, no text is missing. Each check looks at some tables and reports what breaks a rule.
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

    // Tries every rule, prints what is wrong and returns how much that is.
    int Run();

    template <class... Values>
    void Fail(const std::string& place, fmt::format_string<Values...> what, Values&&... values)
    {
        AddFault(place, fmt::format(what, std::forward<Values>(values)...));
    }

    const TableManager& GetTables() const { return m_tables; }
    const Sources& GetSources() const { return m_sources; }

    // --- rules that many tables share ---

    void NeedText(int id, const std::string& place);
    void NeedFighter(int id, const std::string& place);
    // There is something of this kind with this id, and players can have it.
    bool Exists(GoodsType type, int id) const;
    // Chances are added up in single precision, and below 100 some draws would come out empty.
    void NeedFullRates(std::span<const float> rates, const std::string& place);
    // So many rewards, each with sound counts, an id that exists and `fits` true.
    void NeedRewards(const RewardList& rewards, std::size_t count, const std::string& place,
                     const std::function<bool(const GoodsInfo&)>& fits);
    void NeedRewards(const RewardList& rewards, const std::string& place); // any number of any kind
    // Every step harder than the one before it, none a wall.
    void NeedSmoothClimb(const std::vector<int>& stages, const std::string& place);
    // Ids one after the other.
    template <class Rows>
    void NeedIdsFrom(int first, const Rows& rows, const std::string& table)
    {
        for (const auto& row : rows)
            if (row.GetId() != first++)
                return Fail(table, "the ids have a gap before {}", row.GetId());
    }

private:
    bool LoadTables();
    void AddFault(const std::string& place, const std::string& what);

    const Sources& m_sources;
    TableManager m_tables;
    int m_faultCount = 0;
};

void CheckHeroes(Checker& checker);      // heroes, monsters, skills, costumes and what makes heroes stronger
void CheckCollections(Checker& checker); // pets, figures, relics, summons
void CheckDungeons(Checker& checker);
void CheckQuests(Checker& checker); // guide, story, quests, missions
void CheckEvents(Checker& checker); // events, notices, games of chance, servers, names
void CheckShop(Checker& checker);   // products and passes
void CheckTexts(Checker& checker);

} // namespace lantern
