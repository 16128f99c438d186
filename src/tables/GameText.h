// Localized texts that are composed at run time: server names, weekdays, dates and remaining times.
#pragma once

#include "core/AppTypes.h"

#include <string>

namespace lantern::GameUtil {

std::string GetServerName(ServerType server); // "Korea 2"; empty for NONE

std::string GetWeekdayName(int weekday);   // 0 is Sunday
std::string FormatRemainDate(int dateKey); // remaining time until the end of this day
std::string GetWeeklyResetTimeText();      // in the player's time zone
std::string GetLocalTimeText();            // of the daily reset, in the player's time zone
std::string FormatLocalTime(int dateHour); // of a UTC hour, yyyymmddhh, in the player's time zone

// Line breaking for languages without spaces, at most `lineLength` characters each, not counting tags. Returns other
// texts unchanged.
std::string ApplyLanguageSpacing(const std::string& text, int lineLength);

} // namespace lantern::GameUtil
