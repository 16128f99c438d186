#include "engine/documents/WorldSchema.h"

#include "engine/device/Clock.h"

#include <fmt/format.h>

namespace lantern {

namespace {

constexpr int64_t TableVersion = 2;

// `lookup` holds the indexed fields of all documents, by value: each is a number or a word.
constexpr const char* DocumentTables = R"(
    CREATE TABLE document(
        id {0},
        collection TEXT NOT NULL,
        name TEXT NOT NULL,
        version BIGINT NOT NULL DEFAULT 1,
        UNIQUE (collection, name));
    CREATE TABLE field(
        document BIGINT NOT NULL,
        name TEXT NOT NULL,
        value TEXT NOT NULL,
        PRIMARY KEY (document, name));
)";
constexpr const char* LookupTable = R"(
    CREATE TABLE lookup(
        document BIGINT NOT NULL,
        path TEXT NOT NULL,
        collection TEXT NOT NULL,
        number DOUBLE PRECISION,
        word TEXT,
        PRIMARY KEY (document, path));
    CREATE INDEX lookup_number ON lookup(collection, path, number, document) WHERE number IS NOT NULL;
    CREATE INDEX lookup_word ON lookup(collection, path, word) WHERE word IS NOT NULL;
)";

// `access` holds the credentials of accounts: `subject` is a hash of what the credential identifies. `session` also
// holds the idempotency key of the last write, and the time of the last use.
constexpr const char* AccountTables = R"(
    CREATE TABLE access(
        kind BIGINT NOT NULL,
        subject TEXT NOT NULL,
        player TEXT NOT NULL,
        PRIMARY KEY (kind, subject));
    CREATE INDEX access_player ON access(player);
    CREATE TABLE session(
        id {0},
        token TEXT NOT NULL UNIQUE,
        player TEXT NOT NULL,
        game TEXT NOT NULL DEFAULT '',
        number BIGINT NOT NULL DEFAULT 0,
        seen BIGINT NOT NULL DEFAULT 0);
    CREATE INDEX session_player ON session(player, id);
    CREATE TABLE identity(
        token TEXT NOT NULL PRIMARY KEY,
        subject TEXT NOT NULL,
        expires BIGINT NOT NULL);
)";

// Version 1 existed only in SQLite files, some of them without the tables of accounts.
constexpr const char* RenameVersion1 = R"(
    ALTER TABLE lookup RENAME TO old_lookup;
    DROP INDEX lookup_value;
    CREATE TABLE IF NOT EXISTS access(kind, subject, user);
    CREATE TABLE IF NOT EXISTS session(id, token, user);
    ALTER TABLE access RENAME TO old_access;
    ALTER TABLE session RENAME TO old_session;
    DROP TABLE IF EXISTS identity;
)";
constexpr std::string_view CopyVersion1 = R"(
    INSERT INTO lookup SELECT document, path, collection, CASE WHEN typeof(value) <> 'text' THEN value END,
                              CASE WHEN typeof(value) = 'text' THEN value END FROM old_lookup;
    INSERT INTO access SELECT kind, subject, user FROM old_access;
    INSERT INTO session(id, token, player, seen) SELECT id, token, user, {} FROM old_session;
    DROP TABLE old_lookup;
    DROP TABLE old_access;
    DROP TABLE old_session;
)";

void Create(Sql& sql, const char* tables)
{
    sql.RunScript(fmt::format(fmt::runtime(tables), sql.GetAutoIncrementType()));
}

} // namespace

void MigrateSchema(Sql& sql, const std::function<void()>& initialize)
{
    const auto migrate = [&] {
        const int64_t version = sql.GetTableVersion(); // another process may have done it
        if (version != 0 && version != 1)
            return;
        if (version == 0) {
            sql.CheckIsNew();
            Create(sql, DocumentTables);
        } else {
            sql.RunScript(RenameVersion1);
        }
        Create(sql, LookupTable);
        Create(sql, AccountTables);
        if (version == 1)
            sql.RunScript(fmt::format(CopyVersion1, Clock::Get().GetUtcNow().time_since_epoch().count()));
        sql.SetTableVersion(TableVersion);
        if (version == 0)
            initialize();
    };
    if (sql.GetTableVersion() != TableVersion)
        sql.Write(migrate, Durability::PowerCut);
    if (sql.GetTableVersion() != TableVersion)
        throw OtherVersion("this world was written by another version of the game");
    sql.PreallocateIds("document");
}

} // namespace lantern
