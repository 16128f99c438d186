// Checks events, notices, games of chance, servers and nicknames.
#include "Checker.h"
#include "core/constants/Chance.h"

#include <algorithm>
#include <chrono>
#include <set>

namespace lantern {

namespace {

using namespace std::chrono;

// Dates are numbers made of year, month and day, with two digits each for month and day. That way,
// comparing the numbers compares the days. Events and notices share both limits.
constexpr int FirstDay = 20261201;
constexpr int LastDay = 20991231;

// Puts the chances of a whole table into one list, because the rows share one draw and CheckRates
// has to see them together.
template <class Row>
std::vector<float> GetRates(const Row& rows)
{
    std::vector<float> rates;
    for (const auto& row : rows)
        rates.push_back(row.GetRate());
    return rates;
}

void CheckChanceGames(Checker& checker)
{
    const TableManager& tables = checker.GetTables();
    constexpr int GoldClover = 96002; // the only one whose amount depends on the best stage
    checker.CheckRates(GetRates(tables.GetCloverRows()), "Clover");
    for (const CloverRow& row : tables.GetCloverRows()) {
        const std::string location = fmt::format("Clover {}", row.GetId());
        checker.RequireText(row.GetId(), location);
        // Comparing the two conditions with == checks both directions: gold in another row fails,
        // and so does anything but gold in the GoldClover row.
        checker.CheckRewards(row.GetRewards(), 1, location, [&](const GoodsInfo& goods) {
            return !goods.icon.empty() && (goods.type == GoodsType::GOLD) == (row.GetId() == GoldClover);
        });
    }

    // Shared by the roulette and the dice board: goods that need no id, and no gold.
    const auto fits = [](const GoodsInfo& goods) { return !goods.hasId && goods.type != GoodsType::GOLD; };
    const TableRows<RouletteSlotRow>& slots = tables.GetRouletteSlots();
    checker.CheckRates(GetRates(slots), "RouletteBoard");
    if (slots.size() != GameConstants::RouletteSlotCount)
        checker.Fail("RouletteBoard", "{} fields instead of {}", slots.size(), GameConstants::RouletteSlotCount);
    for (const RouletteSlotRow& row : slots) {
        const std::string location = fmt::format("RouletteBoard {}", row.GetId());
        checker.RequireText(row.GetId(), location);
        checker.CheckRewards(row.GetRewards(), 1, location, fits);
    }

    // The number of cells comes from the source table, as the rows are fetched one by one by their
    // index below.
    const std::size_t cells = checker.GetSources().GetTable("DiceBoard").size();
    if (cells != GameConstants::DiceBoardCellCount)
        checker.Fail("DiceBoard", "{} cells instead of {}", cells, GameConstants::DiceBoardCellCount);
    // Runs to the real number of cells, not the expected one, so that a table of the wrong size
    // still gets its cells checked.
    for (int cell = 0; cell < static_cast<int>(cells); ++cell)
        checker.CheckRewards(tables.GetDiceBoardRow(cell).GetRewards(), 1, fmt::format("DiceBoard, cell {}", cell),
                             fits);
    // An empty reward list or a maximum count of 0 both mean that the start cell gives nothing.
    if (const RewardList& start = tables.GetDiceBoardRow(0).GetRewards(); !start.empty() && start[0].GetMaxCount() > 0)
        checker.Fail("DiceBoard, cell 0", "it has a reward, but no player can stop there");
}

void CheckCalendar(Checker& checker)
{
    const RowMap<EventType, EventRow>& events = checker.GetTables().GetEventRows();
    for (const EventType type : EnumMembers<EventType>())
        if (!events.Find(type))
            checker.Fail("Event", "{} is missing", EnumName(type));
    for (const EventRow& row : events) {
        const std::string location = fmt::format("Event {}", EnumName(row.GetEventType()));
        checker.RequireText(row.GetTitleText(), location);
        // The three comparisons form a chain, FirstDay <= start <= end <= LastDay, so both dates
        // are within the limits. An event of a single day, with equal dates, is fine.
        if (row.GetStartDate() < FirstDay || row.GetEndDate() < row.GetStartDate() || row.GetEndDate() > LastDay)
            checker.Fail(location, "it lasts from {} to {}", row.GetStartDate(), row.GetEndDate());
        // The comparisons above would accept a number with month 13, so both dates are checked as
        // calendar days, too.
        checker.RequireDate(row.GetStartDate(), location);
        checker.RequireDate(row.GetEndDate(), location);
    }

    // The screen of the events is never empty until 2031. Past days don't count: an event that opens again has a new
    // start.
    const sys_days today = floor<days>(system_clock::now());
    // The last day is excluded. Because the loop can begin today, the result may change with the
    // day of the run: a gap that has passed is no longer reported.
    for (sys_days day = std::max(today, sys_days(2026y / 12 / 31)); day < sys_days(2031y / 1 / 1); day += days(1)) {
        const year_month_day date(day);
        // Builds the number format of the tables: month 3 and day 5 add 305 to the year times
        // 10000.
        const int key = int(date.year()) * 10000 + int(unsigned(date.month())) * 100 + int(unsigned(date.day()));
        // Both ends count as open, so an event may start on the day after another one ends without
        // leaving a gap.
        const auto isOpen = [key](const EventRow& row) { return row.GetStartDate() <= key && key <= row.GetEndDate(); };
        // Returns at the first empty day; otherwise a long gap would give one message for each of
        // its days.
        if (std::ranges::none_of(events, isOpen))
            return checker.Fail("Event", "none is open on {}", key);
    }
}

void CheckNotices(Checker& checker)
{
    constexpr int UpdateNotice = 90000; // reset by every update
    bool hasUpdate = false;
    for (int index = 0; index < checker.GetTables().GetNoticeCount(); ++index) {
        const NoticeRow& row = checker.GetTables().GetNotice(index);
        const std::string location = fmt::format("Notice {}", row.GetId());
        hasUpdate |= row.GetId() == UpdateNotice;
        checker.RequireText(row.GetId(), location);
        checker.CheckRewards(row.GetRewards(), 1, location, [](const GoodsInfo& goods) {
            return !goods.icon.empty() && goods.type != GoodsType::GOLD;
        });
        // GetDate() is the last day of the notice. The same chain of comparisons as for events
        // applies.
        if (row.GetDateStart() < FirstDay || row.GetDate() < row.GetDateStart() || row.GetDate() > LastDay)
            checker.Fail(location, "it is shown from {} to {}", row.GetDateStart(), row.GetDate());
        checker.RequireDate(row.GetDateStart(), location);
        checker.RequireDate(row.GetDate(), location);
    }
    // Only known after the loop, since the update notice may be at any index.
    if (!hasUpdate)
        checker.Fail("Notice", "{} is missing", UpdateNotice);
}

void CheckServers(Checker& checker)
{
    for (const ServerType type : EnumMembers<ServerType>())
        if (!checker.GetTables().GetServer(type))
            checker.Fail("Server", "{} is missing", EnumName(type));
    for (const ServerCountry country : EnumMembers<ServerCountry>())
        for (const ServerRow& row : checker.GetTables().GetServers(country)) {
            const std::string location = fmt::format("Server {}", EnumName(row.GetServerType()));
            checker.RequireText(row.GetCountryText(), location);
            // The index starts at 0 and the names at 1: the server with index 0 has to be called
            // like its country, followed by 1. A row listed under a wrong country or with a wrong
            // index breaks this.
            if (EnumName(row.GetServerType()) != fmt::format("{}{}", EnumName(country), row.GetIndex() + 1))
                checker.Fail(location, "its country or its index is another one's");
        }
}

// Nicknames of generated opponents have to be valid for players, too.
void CheckNickNames(Checker& checker)
{
    constexpr std::size_t MinCount = 200;
    const TableRows<std::string>& names = checker.GetTables().GetNickNameList();
    // The set drops duplicates, so repeated names don't help to reach the minimum.
    if (const std::set<std::string> unique(names.begin(), names.end()); unique.size() < MinCount)
        checker.Fail("NickName", "{} different names instead of {}", unique.size(), MinCount);
    // The length is counted in bytes, from 2 to 12. The letter is taken as unsigned char because
    // isalnum is undefined for negative values, which a plain char can have outside ASCII.
    for (const std::string& name : names)
        if (name.size() < 2 || name.size() > 12 ||
            !std::ranges::all_of(name, [](unsigned char letter) { return std::isalnum(letter); }))
            checker.Fail("NickName", "{} isn't a valid nickname", name);
}

} // namespace

// The five checks keep no common state, so their order only decides the order of the messages.
void CheckEvents(Checker& checker)
{
    CheckChanceGames(checker);
    CheckCalendar(checker);
    CheckNotices(checker);
    CheckServers(checker);
    CheckNickNames(checker);
}

} // namespace lantern
