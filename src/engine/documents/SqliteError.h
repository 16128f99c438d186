// What SQLite has to say about a failure, as one of the store's errors.
#pragma once

struct sqlite3;

namespace lantern {

void CheckSqlite(int result, sqlite3* database); // throws unless it is SQLITE_OK

} // namespace lantern
