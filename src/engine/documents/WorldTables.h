// The tables of a world: made when there are none, and brought up to date when an earlier version of the game made
// them.
#pragma once

#include "engine/documents/Sql.h"

#include <functional>

namespace lantern {

// `found` fills a new world, in one transaction with its tables.
void PrepareWorldTables(Sql& sql, const std::function<void()>& found);

} // namespace lantern
