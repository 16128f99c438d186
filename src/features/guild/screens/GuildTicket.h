// Tickets for the guild boss and the guild war. Each has one a day.
#pragma once

#include "core/BattleTypes.h"

namespace lantern {

class View;

bool HasGuildTicket(BattleType type);
// Shows the number of tickets in the view's child "Ticket".
void ShowGuildTicket(const View& view, BattleType type);

} // namespace lantern
