/*
 * Turns points in time into integer date keys and back, so that periods can be compared and stored
 * as plain numbers. Times are floored to UTC days, shifted by whole days where needed and packed
 * by ToKey. CountDays goes the other way and gives the distance from today, with a fallback chosen
 * by each caller for keys that are no real date. FormatDate uses the pattern last passed to
 * SetDateFormat.
 */
#include "core/GameDate.h"

#include <algorithm>
#include <chrono>
#include <fmt/format.h>

namespace lantern::GameUtil {

namespace {

using namespace std::chrono;

// Only a view: the text given to SetDateFormat must outlive its use here.
std::string_view dateFormat = "{0}/{1}/{2}";

sys_days GetToday()
{
    return floor<days>(Clock::Get().GetUtcNow());
}

int ToKey(sys_days day)
{
    const year_month_day date(day);
    return int(date.year()) * 10000 + int(unsigned(date.month())) * 100 + int(unsigned(date.day()));
}

// Days from today to this date; `fallback` for an invalid date.
int CountDays(int dateKey, int fallback)
{
    // 20261225 splits into 2026, 12 and 25. A key of 0 has month 0, so it fails ok() and yields
    // the fallback.
    const year_month_day date(year(dateKey / 10000), month(dateKey / 100 % 100), day(dateKey % 100));
    return date.ok() ? static_cast<int>((sys_days(date) - GetToday()).count()) : fallback;
}

hh_mm_ss<seconds> GetTimeOfDay()
{
    return hh_mm_ss(floor<seconds>(Clock::Get().GetUtcNow()) - GetToday());
}

} // namespace

int GetServerDateKey(UtcTime now)
{
    return ToKey(floor<days>(now));
}

int GetServerYearMonth(UtcTime now)
{
    return GetServerDateKey(now) / 100;
}

int GetServerDateHourNumber()
{
    return GetServerDateKey() * 100 + static_cast<int>(GetTimeOfDay().hours().count());
}

std::int64_t GetServerDateTimeNumber()
{
    const auto time = GetTimeOfDay();
    // The factor is 64-bit because ten digits times 10000 overflow an int.
    return GetServerDateHourNumber() * std::int64_t(10000) + time.minutes().count() * 100 + time.seconds().count();
}

std::int64_t GetServerTimeSeconds(UtcTime now)
{
    constexpr sys_days FirstDay = year(1) / January / 1;
    return floor<seconds>(now - FirstDay).count();
}

int GetServerDayOfWeek(UtcTime now)
{
    return static_cast<int>(weekday(floor<days>(now)).c_encoding());
}

int GetDateNumberAfterDays(int count, UtcTime now)
{
    return ToKey(floor<days>(now) + days(count));
}

int GetDateKeyAfterDays(int count)
{
    return GetDateNumberAfterDays(count) * 100;
}

int GetPostExpiryDate()
{
    return GetDateNumberAfterDays(29);
}

int GetWeekKey(int weeksAgo, UtcTime now)
{
    // Monday is 1 and gives 6 days; the outer remainder turns Sunday's 7 into 0.
    const int untilSunday = (7 - GetServerDayOfWeek(now)) % 7;
    return GetDateNumberAfterDays(untilSunday - 7 * weeksAgo, now);
}

int GetNextMondayDate(UtcTime now)
{
    return GetDateNumberAfterDays((7 - GetServerDayOfWeek(now)) % 7 + 1, now);
}

void ClampFuturePeriod(int& period, int current, int tomorrow)
{
    if (period > tomorrow)
        period = current;
}

std::int64_t GetSecondsLeft(int dateKey)
{
    // An invalid key counts as yesterday, so the end is today's midnight and the result is never
    // positive.
    const sys_days end = GetToday() + days(CountDays(dateKey, -1) + 1);
    return floor<seconds>(end - Clock::Get().GetUtcNow()).count();
}

int GetDaysUntilDateKey(int dateKey)
{
    const int count = CountDays(dateKey, 0);
    return count >= 0 && count < 1000 ? count : 0;
}

int GetExtendedEndDate(int dateKey)
{
    return GetDateNumberAfterDays(std::max(CountDays(dateKey, 0), 0) + 30);
}

int GetDayIndexSince(int dateKey)
{
    constexpr int TooLate = 31;
    // Yesterday counts -1 and gives index 2. Tomorrow gives 0, and an invalid key too, so both end
    // as TooLate.
    const int index = 1 - CountDays(dateKey, 1);
    return index >= 1 && index < TooLate ? index : TooLate;
}

void SetDateFormat(std::string_view format)
{
    dateFormat = format;
}

std::string FormatDate(int dateKey)
{
    return fmt::format(fmt::runtime(dateFormat), dateKey / 10000, dateKey / 100 % 100, dateKey % 100);
}

} // namespace lantern::GameUtil
