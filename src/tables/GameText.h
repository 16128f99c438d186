// Sentences that need the texts of the player's language: times, servers, lines of a dialogue.
#pragma once

#include "core/AppTypes.h"

#include <string>

namespace lantern::GameUtil {

std::string GetServerName(ServerType server); // "Korea 2"; empty for NONE

std::string GetWeekdayName(int weekday);   // 0 is Sunday
std::string FormatRemainDate(int dateKey); // the time that is left of this day
std::string GetWeeklyResetTimeText();      // when the next week begins, where the player is
std::string GetLocalTimeText();            // when a day begins, where the player is
std::string FormatLocalTime(int dateHour); // an hour of the server, yyyymmddhh, where the player is

// Breaks a text into lines of so many letters in languages without spaces. Others stay as they are. Tags don't count.
std::string ApplyLanguageSpacing(const std::string& text, int lineLength);

} // namespace lantern::GameUtil
