#include "tables/GameText.h"

#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "tables/TableManager.h"

#include <ctime>
#include <fmt/format.h>
#include <utf8proc.h>
#include <utility>

namespace lantern::GameUtil {

namespace {

using namespace std::chrono;

// A moment of the server on the clock of the player.
std::tm GetLocalTime(sys_seconds moment)
{
    const std::time_t time = system_clock::to_time_t(moment);
    std::tm local{};
    localtime_r(&time, &local);
    return local;
}

bool IsMidnight(const std::tm& time)
{
    return time.tm_hour == 0 && time.tm_min == 0;
}

const std::string& GetHalf(const std::tm& time) // before or after noon
{
    return GetText(time.tm_hour < 12 ? TextId::TimeAm : TextId::TimePm);
}

// 1 to 12. Some places are half an hour off.
std::string WriteHour(const std::tm& time)
{
    const int hour = (time.tm_hour + 11) % 12 + 1;
    return time.tm_min > 0 ? fmt::format("{}:{:02}", hour, time.tm_min) : std::to_string(hour);
}

sys_days GetToday()
{
    return floor<days>(Clock::Get().GetUtcNow());
}

bool IsWide(utf8proc_int32_t letter)
{
    return (letter >= 0x4E00 && letter <= 0x9FFF) || (letter >= 0x3040 && letter <= 0x30FF) ||
           (letter >= 0xAC00 && letter <= 0xD7AF);
}

bool IsSpace(utf8proc_int32_t letter)
{
    const utf8proc_category_t category = utf8proc_category(letter);
    return (letter >= '\t' && letter <= '\r') || category == UTF8PROC_CATEGORY_ZS;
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
    const auto left = seconds / 60;
    const auto dayCount = left / (24 * 60);
    const auto hourCount = left / 60 % 24;
    const std::string& hourWord = GetText(TextId::HoursSuffix);
    const std::string& minuteWord = GetText(TextId::MinutesSuffix);
    std::string time;
    if (dayCount > 0)
        time = fmt::format("{}{} {:02}{} {:02}{}", dayCount, GetText(TextId::DaysSuffix), hourCount, hourWord,
                           left % 60, minuteWord);
    else if (hourCount > 0)
        time = fmt::format("{}{} {:02}{}", hourCount, hourWord, left % 60, minuteWord);
    else
        time = fmt::format("{}{}", left + 1, minuteWord); // the last minute counts as one
    return Format(GetText(TextId::TimeLeft), time);
}

std::string GetWeeklyResetTimeText()
{
    const int untilMonday = (8 - GetServerDayOfWeek()) % 7;
    const std::tm start = GetLocalTime(GetToday() + days(untilMonday));
    const std::string weekday = GetWeekdayName(start.tm_wday);
    return IsMidnight(start) ? Format(GetText(TextId::WeeklyResetMidnight), weekday)
                             : Format(GetText(TextId::WeeklyResetTime), weekday, GetHalf(start), WriteHour(start));
}

std::string GetLocalTimeText()
{
    const std::tm start = GetLocalTime(GetToday());
    return IsMidnight(start) ? GetText(TextId::DailyResetMidnight)
                             : Format(GetText(TextId::DailyResetTime), GetHalf(start), WriteHour(start));
}

std::string FormatLocalTime(int dateHour)
{
    const auto date = year(dateHour / 1000000) / (dateHour / 10000 % 100) / (dateHour / 100 % 100);
    const std::tm time = GetLocalTime(sys_days(date) + hours(dateHour % 100));
    return fmt::format("{}/{}/{} {} {}:{:02}", time.tm_year + 1900, time.tm_mon + 1, time.tm_mday, GetHalf(time),
                       time.tm_hour > 12 ? time.tm_hour - 12 : time.tm_hour, time.tm_min);
}

std::string ApplyLanguageSpacing(const std::string& text, int lineLength)
{
    const LanguageType language = Tables().GetLanguage();
    if (language != LanguageType::JAP && language != LanguageType::CHI && language != LanguageType::CHI_SIM)
        return text;

    std::string result;
    std::string tag;  // begun and not yet at its end
    std::string word; // of narrow letters, which stay together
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
    for (std::size_t place = 0; place < text.size();) {
        utf8proc_int32_t letter = 0;
        const auto size = utf8proc_iterate(bytes + place, static_cast<utf8proc_ssize_t>(text.size() - place), &letter);
        const std::string_view written = std::string_view(text).substr(place, size > 0 ? size : 1);
        place += written.size();

        if (!tag.empty() || letter == '<') {
            tag += written;
            if (letter == '>')
                result += std::exchange(tag, {});
        } else if (letter == '\n') {
            finishWord();
            breakLine();
        } else if (IsWide(letter) || IsSpace(letter)) {
            finishWord();
            result += written;
            ++lineUsed;
            if (IsWide(letter) && lineUsed >= lineLength && place < text.size())
                breakLine();
        } else {
            word += written;
            ++wordLength;
            if (lineUsed + wordLength >= lineLength) {
                finishWord();
                breakLine();
            }
        }
    }
    return result + word + tag;
}

} // namespace lantern::GameUtil
