// What SQLite has to say about a failure, as one of the store's errors.
#pragma once

#include <filesystem>

struct sqlite3;

namespace lantern {

// Throws unless it is SQLITE_OK. `file` names a database that doesn't know its own name yet.
void CheckSqlite(int result, sqlite3* database, const std::filesystem::path& file = "a database");

} // namespace lantern
