// The database schema of a world: creates the tables, and migrates those of earlier versions.
#pragma once

#include "engine/documents/Sql.h"

#include <functional>

namespace lantern {

// `initialize` fills a new world, in the transaction that creates its tables.
void MigrateSchema(Sql& sql, const std::function<void()>& initialize);

} // namespace lantern
