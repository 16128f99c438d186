#include "engine/documents/SqliteError.h"

#include "engine/documents/StoreError.h"

#include <cerrno>
#include <fmt/format.h>
#include <sqlite3.h>
#include <system_error>

namespace lantern {

void CheckSqlite(int result, sqlite3* database, const std::filesystem::path& file)
{
    if (result == SQLITE_OK)
        return;
    const char* name = sqlite3_db_filename(database, "main");
    const int cause = sqlite3_system_errno(database);
    const std::string text =
        fmt::format("{}: {} ({}){}{}", name && *name ? name : file.string(), sqlite3_errmsg(database), result,
                    cause == 0 ? "" : ": ", cause == 0 ? "" : std::generic_category().message(cause));
    switch (result & 0xff) {
    case SQLITE_FULL:
        throw DiskFull(text);
    case SQLITE_READONLY:
    case SQLITE_PERM:
        throw NoRightToWrite(text);
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
        throw WorldUnreadable(text);
    case SQLITE_CANTOPEN:
    case SQLITE_IOERR:
        if (cause == EIO) // the disk itself is damaged
            throw WorldUnreadable(text);
        ThrowFileError(cause, text);
    default:
        throw StoreError(text);
    }
}

} // namespace lantern
