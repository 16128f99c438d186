// The tables of a world: made when there are none, and brought up to date when an earlier version of the game made
// them.
#pragma once

#include "engine/documents/Sql.h"

#include <functional>

namespace lantern {

// `initialize` fills a new world, in one transaction with its tables.
void MigrateSchema(Sql& sql, const std::function<void()>& initialize);

} // namespace lantern
