// Keys of days, weeks and months for periodic resets, in UTC. Quests, tickets, rankings and products store the key of
// their last reset and compare it with the current one. Access rules and maintenance pass the world's time.
//
// `dateKey` parameters are days, as 20261225.
#pragma once

#include "engine/device/Clock.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace lantern::GameUtil {

int GetServerDateKey(UtcTime now = Clock::Get().GetUtcNow());              // today as 20261225
int GetServerYearMonth(UtcTime now = Clock::Get().GetUtcNow());            // 202612
int GetServerDateHourNumber();                                             // 2026122514
std::int64_t GetServerDateTimeNumber();                                    // 20261225140509
std::int64_t GetServerTimeSeconds(UtcTime now = Clock::Get().GetUtcNow()); // since the year 1
int GetServerDayOfWeek(UtcTime now = Clock::Get().GetUtcNow());            // 0 is Sunday

int GetDateNumberAfterDays(int days, UtcTime now = Clock::Get().GetUtcNow()); // as 20261225
int GetDateKeyAfterDays(int days);                                            // as 2026122500
int GetPostExpiryDate(); // end date of a monthly product bought today

// The Sunday that ends this week; with 1 that of last week, with 2 that of the week before.
int GetWeekKey(int weeksAgo, UtcTime now = Clock::Get().GetUtcNow());
int GetNextMondayDate(UtcTime now = Clock::Get().GetUtcNow()); // never today

// Repairs a stored period key that was set while the clock was wrong: a key after tomorrow's becomes the current one.
// Otherwise the periodic action would be blocked until that date.
void ClampFuturePeriod(int& period, int current, int tomorrow);
inline UtcTime GetTomorrow()
{
    return Clock::Get().GetUtcNow() + std::chrono::days(1);
}

std::int64_t GetSecondsLeft(int dateKey); // until the end of that day; negative after it
int GetDaysUntilDateKey(int dateKey);     // 0 for a past date and for more than 999 days
int GetExtendedEndDate(int dateKey);      // 30 days later, or from today for a past date
int GetDayIndexSince(int dateKey);        // 1 on that day, up to 30; else 31

void SetDateFormat(std::string_view format); // of year, month and day, for fmt::format
std::string FormatDate(int dateKey);

} // namespace lantern::GameUtil
