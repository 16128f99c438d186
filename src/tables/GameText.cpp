#include "tables/GameText.h"

#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "tables/TableManager.h"

#include <ctime>
#include <fmt/format.h>
#include <utf8proc.h>
#include <utility>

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

bool IsWide(utf8proc_int32_t character)
{
    return (character >= 0x4E00 && character <= 0x9FFF) || (character >= 0x3040 && character <= 0x30FF) ||
           (character >= 0xAC00 && character <= 0xD7AF);
}

bool IsSpace(utf8proc_int32_t character)
{
    const utf8proc_category_t category = utf8proc_category(character);
    return (character >= '\t' && character <= '\r') || category == UTF8PROC_CATEGORY_ZS;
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

std::string FormatDate(int dateKey)
{
    return fmt::format(fmt::runtime(GameOptions::GetDateFormat(Tables().GetLanguage())), dateKey / 10000,
                       dateKey / 100 % 100, dateKey % 100);
}

int GetClockHour(int hour)
{
    return Has24HourClock() ? hour : (hour + 11) % 12 + 1;
}

std::string ApplyLanguageSpacing(const std::string& text, int lineLength)
{
    const LanguageType language = Tables().GetLanguage();
    if (language != LanguageType::JAP && language != LanguageType::CHI && language != LanguageType::CHI_SIM)
        return text;

    std::string result;
    std::string tag;  // started, but not closed yet
    std::string word; // of narrow characters, kept together
    int wordLength = 0;
    int lineUsed = 0;
    const auto finishWord = [&] {
        result += word;
        lineUsed += wordLength;
        word.clear();
        wordLength = 0;
    };
    const auto breakLine = [&] {
        result += '\n';
        lineUsed = 0;
    };
    const auto* bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data());
    for (std::size_t position = 0; position < text.size();) {
        utf8proc_int32_t character = 0;
        const auto size =
            utf8proc_iterate(bytes + position, static_cast<utf8proc_ssize_t>(text.size() - position), &character);
        const std::string_view encoded = std::string_view(text).substr(position, size > 0 ? size : 1);
        position += encoded.size();

        if (!tag.empty() || character == '<') {
            tag += encoded;
            if (character == '>')
                result += std::exchange(tag, {});
        } else if (character == '\n') {
            finishWord();
            breakLine();
        } else if (IsWide(character) || IsSpace(character)) {
            finishWord();
            result += encoded;
            ++lineUsed;
            if (IsWide(character) && lineUsed >= lineLength && position < text.size())
                breakLine();
        } else {
            word += encoded;
            ++wordLength;
            if (lineUsed + wordLength >= lineLength) {
                finishWord();
                breakLine();
            }
        }
    }
    return result + word + tag;
}

} // namespace GameUtil

} // namespace lantern
