// Localized texts: those of the text table, and server names, weekdays, dates and remaining times.
//
//     const std::string& title = GetText(TextId::NotEnoughCrystals);
#pragma once

#include "core/AppTypes.h"

#include <string>

namespace lantern {

enum class TextId : int; // see core/TextId.h

const std::string& GetText(TextId id);
const std::string& GetText(int id); // the name of a hero, a quest, a product ... has the id of its row

namespace GameUtil {

std::string GetServerName(ServerType server); // "Korea 2"; empty for NONE

std::string GetWeekdayName(int weekday);   // 0 is Sunday
std::string FormatRemainDate(int dateKey); // remaining time until the end of this day
std::string GetWeeklyResetTimeText();      // in the player's time zone
std::string GetLocalTimeText();            // of the daily reset, in the player's time zone
std::string FormatLocalTime(int dateHour); // of a UTC hour, yyyymmddhh, in the player's time zone
int GetClockHour(int hour);                // 1 to 12, or 0 to 23 in languages with a 24-hour clock

} // namespace GameUtil

} // namespace lantern
