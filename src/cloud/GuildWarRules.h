// Access rules of guild wars and ratings, which are fields of guild documents.
#pragma once

#include "cloud/GuildChange.h"

namespace lantern {

// A day of the war, or the bonuses of a week. Only the master can remove old ones.
Refusal CheckWar(const GuildChange& guild, const Difference& day);
Refusal CheckRating(const GuildChange& guild, const Difference& rating);

} // namespace lantern
