// Days, weeks and months by number. Whatever starts anew with one of them (quests, tickets, rankings, products) keeps
// the number of its last time and compares. All of it is UTC, the same for every player. Access rules and maintenance
// pass the time that the world gives them; all other callers mean now.
#pragma once

#include "engine/device/Clock.h"

#include <cstdint>

namespace lantern::GameUtil {

int GetServerDateKey(UtcTime now = Clock::Get().GetUtcNow());              // today as 20261225
int GetServerYearMonth(UtcTime now = Clock::Get().GetUtcNow());            // 202612
int GetServerDateHourNumber();                                             // 2026122514
std::int64_t GetServerDateTimeNumber();                                    // 20261225140509
std::int64_t GetServerTimeSeconds(UtcTime now = Clock::Get().GetUtcNow()); // since the year 1
int GetServerDayOfWeek(UtcTime now = Clock::Get().GetUtcNow());            // 0 is Sunday

int GetDateNumberAfterDays(int days, UtcTime now = Clock::Get().GetUtcNow()); // as 20261225
int GetDateKeyAfterDays(int days);                                            // as 2026122500
int GetPostExpiryDate();                                                      // last day of a mail that is sent now

// The Sunday that ends this week; with 1 the last week, with 2 the one before it.
int GetWeekKey(int weeksAgo, UtcTime now = Clock::Get().GetUtcNow());
int GetNextMondayDate(UtcTime now = Clock::Get().GetUtcNow()); // always after that day

// Corrects the stored day, week or month of a periodic action after a wrong clock: one that is later than tomorrow's
// becomes the present one. Otherwise the action would be blocked until that date.
void ClampFuturePeriod(int& period, int present, int tomorrows);
inline UtcTime GetTomorrow()
{
    return Clock::Get().GetUtcNow() + std::chrono::days(1);
}

std::int64_t GetSecondsLeft(int dateKey); // until that day is over; below zero when it is
int GetDaysUntilDateKey(int dateKey);     // 0 when it is past, or more than 999 days away
int GetExtendedEndDate(int dateKey);      // 30 days later, from today when it is past
int GetDayIndexSince(int dateKey);        // 1 on that day, up to 30; 31 after that and before it

} // namespace lantern::GameUtil
