#include "tables/GameText.h"

#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "tables/TableManager.h"

#include <ctime>
#include <fmt/format.h>

namespace lantern {

const std::string& GetText(TextId id)
{
    return GetText(static_cast<int>(id));
}

const std::string& GetText(int id)
{
    return Tables().GetText(id);
}

namespace GameUtil {

namespace {

using namespace std::chrono;

// In the player's time zone.
std::tm GetLocalTime(sys_seconds utc)
{
    const std::time_t time = system_clock::to_time_t(utc);
    std::tm local{};
    localtime_r(&time, &local);
    return local;
}

bool IsMidnight(const std::tm& time)
{
    return time.tm_hour == 0 && time.tm_min == 0;
}

const std::string& GetAmOrPm(const std::tm& time)
{
    return GetText(time.tm_hour < 12 ? TextId::TimeAm : TextId::TimePm);
}

// Its languages have the same text for both halves of the day: a unit, such as "h".
bool Has24HourClock()
{
    return GetText(TextId::TimeAm) == GetText(TextId::TimePm);
}

// With minutes in time zones that need them.
std::string FormatHour(const std::tm& time)
{
    const int hour = GetClockHour(time.tm_hour);
    return time.tm_min > 0 ? fmt::format("{}:{:02}", hour, time.tm_min) : std::to_string(hour);
}

sys_days GetToday()
{
    return floor<days>(Clock::Get().GetUtcNow());
}

} // namespace

std::string GetServerName(ServerType server)
{
    const ServerRow* row = server != ServerType::NONE ? Tables().GetServer(server) : nullptr;
    return row ? Format("{0} {1}", GetText(row->GetCountryText()), row->GetIndex() + 1) : std::string();
}

std::string GetWeekdayName(int weekday)
{
    return weekday >= 0 && weekday < 7 ? GetText(static_cast<int>(TextId::WeekdaySunday) + weekday) : std::string();
}

std::string FormatRemainDate(int dateKey)
{
    const std::int64_t seconds = GetSecondsLeft(dateKey);
    if (seconds < 0)
        return GetText(TextId::Ended);
    const auto minutes = seconds / 60;
    const auto dayCount = minutes / (24 * 60);
    const auto hourCount = minutes / 60 % 24;
    const std::string& hoursSuffix = GetText(TextId::HoursSuffix);
    const std::string& minutesSuffix = GetText(TextId::MinutesSuffix);
    std::string time;
    if (dayCount > 0)
        time = fmt::format("{}{} {:02}{} {:02}{}", dayCount, GetText(TextId::DaysSuffix), hourCount, hoursSuffix,
                           minutes % 60, minutesSuffix);
    else if (hourCount > 0)
        time = fmt::format("{}{} {:02}{}", hourCount, hoursSuffix, minutes % 60, minutesSuffix);
    else
        time = fmt::format("{}{}", minutes + 1, minutesSuffix); // rounded up
    return Format(GetText(TextId::TimeLeft), time);
}

std::string GetWeeklyResetTimeText()
{
    const int untilMonday = (8 - GetServerDayOfWeek()) % 7;
    const std::tm start = GetLocalTime(GetToday() + days(untilMonday));
    const std::string weekday = GetWeekdayName(start.tm_wday);
    return IsMidnight(start) ? Format(GetText(TextId::WeeklyResetMidnight), weekday)
                             : Format(GetText(TextId::WeeklyResetTime), weekday, GetAmOrPm(start), FormatHour(start));
}

std::string GetLocalTimeText()
{
    const std::tm start = GetLocalTime(GetToday());
    return IsMidnight(start) ? GetText(TextId::DailyResetMidnight)
                             : Format(GetText(TextId::DailyResetTime), GetAmOrPm(start), FormatHour(start));
}

std::string FormatLocalTime(int dateHour)
{
    const auto date = year(dateHour / 1000000) / (dateHour / 10000 % 100) / (dateHour / 100 % 100);
    const std::tm time = GetLocalTime(sys_days(date) + hours(dateHour % 100));
    const std::string day = FormatDate((time.tm_year + 1900) * 10000 + (time.tm_mon + 1) * 100 + time.tm_mday);
    if (Has24HourClock())
        return fmt::format("{} {}:{:02}", day, time.tm_hour, time.tm_min);
    return fmt::format("{} {} {}:{:02}", day, GetAmOrPm(time), time.tm_hour > 12 ? time.tm_hour - 12 : time.tm_hour,
                       time.tm_min);
}

int GetClockHour(int hour)
{
    return Has24HourClock() ? hour : (hour + 11) % 12 + 1;
}

} // namespace GameUtil

} // namespace lantern
