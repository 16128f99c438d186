// Tickets for the battles of a guild. There is one a day for each.
#pragma once

#include "core/BattleTypes.h"

namespace lantern {

class View;

bool HasGuildTicket(BattleType type);
// How many there are, on the view's part "Ticket".
void ShowGuildTicket(const View& view, BattleType type);

} // namespace lantern
