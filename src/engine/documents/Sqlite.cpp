#include "engine/documents/Sqlite.h"

#include "engine/device/CpuTime.h"
#include "engine/device/Paths.h"
#include "engine/documents/SqliteError.h"

#include <chrono>
#include <fmt/format.h>
#include <map>
#include <sqlite3.h>
#include <thread>
#include <utility>
#include <variant>

namespace lantern {

namespace {

constexpr std::chrono::minutes LockTimeout{10}; // the lock of a killed process is released, so its owner is only slow

// Lengths of the write-ahead log. From the first on, each write is followed by a checkpoint. From the second on, other
// writers wait for it: while they keep writing, the log can't start anew.
constexpr int CheckpointPages = 1000, BlockingCheckpointPages = 4000;

// Shared by all connections of this process to the file.
std::mutex& GetWriteMutex(const std::filesystem::path& file)
{
    static std::mutex mutex;
    // Never destroyed, since a store can still write after the end of main.
    static auto& writeMutexes = *new std::map<std::filesystem::path, std::mutex>;
    const std::lock_guard lock(mutex);
    return writeMutexes[file];
}

// The busy handler: other writers usually take less than a millisecond.
int WaitForLock(void* waitingSince, int attempt)
{
    auto& since = *static_cast<std::chrono::steady_clock::time_point*>(waitingSince);
    const auto now = std::chrono::steady_clock::now();
    if (attempt == 0)
        since = now;
    std::this_thread::sleep_for(std::chrono::microseconds(attempt < 20 ? 100 : 1000));
    return now - since < LockTimeout;
}

class SqliteCursor : public SqlCursor
{
public:
    SqliteCursor(sqlite3_stmt* statement, const std::vector<SqlValue>& values) : m_statement(statement)
    {
        int index = 0;
        for (const SqlValue& value : values)
            CheckSqlite(std::visit([&](auto content) { return Bind(++index, content); }, value), GetDatabase());
    }
    ~SqliteCursor() override
    {
        sqlite3_reset(m_statement);
        sqlite3_clear_bindings(m_statement);
    }

    bool Next() override
    {
        const int result = sqlite3_step(m_statement);
        if (result != SQLITE_ROW && result != SQLITE_DONE)
            CheckSqlite(result, GetDatabase());
        return result == SQLITE_ROW;
    }
    int64_t GetInteger(int column) const override { return sqlite3_column_int64(m_statement, column); }
    double GetNumber(int column) const override { return sqlite3_column_double(m_statement, column); }
    std::string_view GetText(int column) const override
    {
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(m_statement, column));
        return {text ? text : "", static_cast<size_t>(sqlite3_column_bytes(m_statement, column))};
    }

private:
    sqlite3* GetDatabase() const { return sqlite3_db_handle(m_statement); }
    int Bind(int index, int64_t value) { return sqlite3_bind_int64(m_statement, index, value); }
    int Bind(int index, double value) { return sqlite3_bind_double(m_statement, index, value); }
    int Bind(int index, std::string_view value)
    {
        return sqlite3_bind_text64(m_statement, index, value.empty() ? "" : value.data(), value.size(),
                                   SQLITE_TRANSIENT, SQLITE_UTF8);
    }

    sqlite3_stmt* const m_statement;
};

} // namespace

void Sqlite::Close::operator()(sqlite3* database) const
{
    sqlite3_close(database);
}

void Sqlite::Close::operator()(sqlite3_stmt* statement) const
{
    sqlite3_finalize(statement);
}

Sqlite::Sqlite(const std::filesystem::path& file) : m_writeMutex(GetWriteMutex(file)), m_backups(file)
{
    MakePrivateFolder(file.parent_path());
    sqlite3* database = nullptr;
    const int opened = sqlite3_open_v2(file.c_str(), &database,
                                       SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr);
    m_database.reset(database);
    CheckSqlite(opened, database, file);
    sqlite3_busy_handler(database, WaitForLock, &m_waitingSince);
    const auto countBytes = [](sqlite3_context* answer, int, sqlite3_value** text) {
        sqlite3_result_int(answer, sqlite3_value_bytes(*text));
    };
    sqlite3_create_function(database, "octet_length", 1, SQLITE_UTF8, nullptr, countBytes, nullptr, nullptr);
    // Readers and one writer don't block each other. A commit survives the end of the process. Only with synchronous =
    // FULL it also survives a power cut: see Durability.
    const char* settings = "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL";
    // One process sets up a new file. SQLite doesn't call the busy handler for the others, so they wait here.
    for (int attempt = 0; sqlite3_exec(database, settings, nullptr, nullptr, nullptr) == SQLITE_BUSY; ++attempt)
        if (!WaitForLock(&m_waitingSince, attempt))
            break;
    RunScript(settings);
    // Replaces SQLite's own hook, which runs the checkpoint as a part of the commit.
    const auto setLogPages = [](void* logPages, sqlite3*, const char*, int pages) {
        *static_cast<int*>(logPages) = pages;
        return SQLITE_OK;
    };
    sqlite3_wal_hook(database, setLogPages, &m_logPages);
}

std::unique_ptr<SqlCursor> Sqlite::Query(std::string_view sql, const std::vector<SqlValue>& values)
{
    return std::make_unique<SqliteCursor>(Prepare(sql), values);
}

void Sqlite::Execute(std::string_view sql, const std::vector<SqlValue>& values)
{
    SqliteCursor cursor(Prepare(sql), values);
    while (cursor.Next())
        ;
}

void Sqlite::RunScript(const std::string& sql)
{
    CheckSqlite(sqlite3_exec(m_database.get(), sql.c_str(), nullptr, nullptr, nullptr), m_database.get());
}

void Sqlite::Read(const std::function<void()>& work)
{
    Transact("BEGIN", work);
}

void Sqlite::Write(const std::function<void()>& work, Durability durability)
{
    // SQLite polls its own lock. That takes CPU time, for which services charge the waiting client.
    std::unique_lock lock(m_writeMutex);
    if (std::exchange(m_durability, durability) != durability)
        RunScript(durability == Durability::PowerCut ? "PRAGMA synchronous = FULL" : "PRAGMA synchronous = NORMAL");
    Transact("BEGIN IMMEDIATE", work);
    const int logPages = std::exchange(m_logPages, 0);
    if (logPages < CheckpointPages)
        return;
    if (logPages < BlockingCheckpointPages)
        lock.unlock();
    ExcludeFromCpuTime([&] { sqlite3_wal_checkpoint(m_database.get(), nullptr); });
}

void Sqlite::Transact(const char* begin, const std::function<void()>& work)
{
    Run(begin);
    try {
        work();
        Run("COMMIT");
    } catch (...) {
        if (!sqlite3_get_autocommit(m_database.get())) // some errors roll back by themselves
            RunScript("ROLLBACK");
        throw;
    }
}

int64_t Sqlite::GetTableVersion()
{
    SqlRows rows = Select("PRAGMA user_version");
    return rows.Next() ? rows.GetInteger(0) : 0;
}

void Sqlite::SetTableVersion(int64_t version)
{
    RunScript("PRAGMA user_version = " + std::to_string(version));
}

void Sqlite::CheckIsNew()
{
    if (!m_backups.List().empty())
        throw WorldUnreadable("this world is empty, but has backups");
    SqlRows rows = Select("SELECT count(*) FROM sqlite_master");
    if (rows.Next() && rows.GetInteger(0) > 0)
        throw WorldUnreadable("this database doesn't contain a world");
}

std::optional<std::vector<std::string>> Sqlite::TakeNotifications()
{
    SqlRows rows = Select("PRAGMA data_version"); // changes with every commit of another connection
    const int64_t version = rows.Next() ? rows.GetInteger(0) : 0;
    if (std::exchange(m_dataVersion, version) != version)
        return std::nullopt;
    return std::vector<std::string>();
}

bool Sqlite::TryLockMaintenance()
{
    if (!m_maintenanceLock)
        m_maintenanceLock = m_backups.TryLockMaintenance();
    return m_maintenanceLock != nullptr;
}

sqlite3_stmt* Sqlite::Prepare(std::string_view sql)
{
    auto& statement = m_statements[std::string(sql)];
    if (!statement) {
        sqlite3_stmt* prepared = nullptr;
        CheckSqlite(sqlite3_prepare_v3(m_database.get(), sql.data(), static_cast<int>(sql.size()),
                                       SQLITE_PREPARE_PERSISTENT, &prepared, nullptr),
                    m_database.get());
        statement.reset(prepared);
    }
    return statement.get();
}

} // namespace lantern
