/*
 * Checks the date keys that GameUtil derives from the shared Clock, which are decimal numbers such
 * as 20261225. SetNow has to run first in each test, since the clock keeps the time that an
 * earlier test has set.
 */
#include "core/GameDate.h"

#include "engine/device/Clock.h"

#include <gtest/gtest.h>

using namespace lantern;
using namespace std::chrono;

static void SetNow(year_month_day day, milliseconds time = {})
{
    Clock::Get().SetUtcNow(sys_days(day) + time);
}

TEST(GameDate, KeysContainDateAndTime)
{
    SetNow(2026y / 12 / 25, 14h + 5min + 9s);
    EXPECT_EQ(GameUtil::GetServerDateKey(), 20261225);
    EXPECT_EQ(GameUtil::GetServerYearMonth(), 202612);
    EXPECT_EQ(GameUtil::GetServerDateHourNumber(), 2026122514);
    EXPECT_EQ(GameUtil::GetServerDateTimeNumber(), 20261225140509);
    EXPECT_EQ(GameUtil::GetServerDayOfWeek(), 5);
    // The second number is the Unix time of this moment, 20,812 days and 50,709 seconds; the first
    // moves the start of the count back from 1970.
    EXPECT_EQ(GameUtil::GetServerTimeSeconds(), 62135596800 + 1798207509);
    EXPECT_EQ(GameUtil::GetPostExpiryDate(), 20270123);
    // The last two digits are an hour, which is 00 and not the current 14.
    EXPECT_EQ(GameUtil::GetDateKeyAfterDays(7), 2027010100);
}

TEST(GameDate, WeeksEndOnSunday)
{
    struct Case
    {
        year_month_day today;
        int thisWeek, lastWeek, weekBefore, nextMonday;
    };
    // Sunday the 27th still belongs to the week it ends, and Monday the 28th starts the next. On a
    // Monday the next Monday is a week away, never today.
    const Case cases[] = {{2026y / 12 / 25, 20261227, 20261220, 20261213, 20261228},
                          {2026y / 12 / 27, 20261227, 20261220, 20261213, 20261228},
                          {2026y / 12 / 28, 20270103, 20261227, 20261220, 20270104}};
    for (const Case& week : cases) {
        SetNow(week.today);
        EXPECT_EQ(GameUtil::GetWeekKey(0), week.thisWeek);
        EXPECT_EQ(GameUtil::GetWeekKey(1), week.lastWeek);
        EXPECT_EQ(GameUtil::GetWeekKey(2), week.weekBefore);
        EXPECT_EQ(GameUtil::GetNextMondayDate(), week.nextMonday);
    }
}

TEST(GameDate, DaysBetweenDatesAreLimited)
{
    SetNow(2026y / 12 / 31, 23h);
    // Calendar days are counted, not hours: at 23:00 the start of January 2 is only 25 hours away,
    // yet the result is 2.
    EXPECT_EQ(GameUtil::GetDaysUntilDateKey(20270102), 2);
    EXPECT_EQ(GameUtil::GetDaysUntilDateKey(20261230), 0);
    EXPECT_EQ(GameUtil::GetDaysUntilDateKey(20301231), 0); // too far away
    // Thirty days are added to the end date, or to today if that date has passed: October 1 gives
    // December 31 + 30 days = January 30.
    EXPECT_EQ(GameUtil::GetExtendedEndDate(20270102), 20270201);
    EXPECT_EQ(GameUtil::GetExtendedEndDate(20261001), 20270130);
    EXPECT_EQ(GameUtil::GetExtendedEndDate(20301231), 20310130) << "extending must not shorten a paid product";
    // The first day counts as 1, so December 2 gives 29 + 1 = 30. The index stops at 31, which
    // also stands for a start in the future or none at all.
    const std::pair<int, int> indices[] = {{20261231, 1}, {20261202, 30}, {20261201, 31}, {20270101, 31}, {0, 31}};
    for (const auto& [start, index] : indices)
        EXPECT_EQ(GameUtil::GetDayIndexSince(start), index) << start;
}
