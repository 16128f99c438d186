// What players may write into a guild's document of its wars and its ratings.
#pragma once

#include "cloud/GuildChange.h"

namespace lantern {

// War days and bonuses, by day and week. Clearing away the old ones is the master's.
Refusal CheckWar(const GuildChange& guild, const Difference& day);
Refusal CheckRating(const GuildChange& guild, const Difference& rating);

} // namespace lantern
