// Converts error codes of SQLite to a StoreError.
#pragma once

#include <filesystem>

struct sqlite3;

namespace lantern {

// Throws unless it is SQLITE_OK. `file` names the database in the message when it isn't open yet.
void CheckSqlite(int result, sqlite3* database, const std::filesystem::path& file = "a database");

} // namespace lantern
