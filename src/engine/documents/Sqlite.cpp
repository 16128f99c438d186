#include "engine/documents/Sqlite.h"

#include "engine/device/Paths.h"

#include <chrono>
#include <fmt/format.h>
#include <sqlite3.h>
#include <thread>
#include <utility>

namespace lantern {

namespace {

constexpr std::chrono::seconds Patience{20}; // whoever waits for an operation gives up after 60

void Check(int result, sqlite3* database)
{
    if (result != SQLITE_OK)
        throw StoreError(fmt::format("{} ({})", sqlite3_errmsg(database), result));
}

// Somebody else is writing, which takes less than a millisecond as a rule.
int WaitForTurn(void* waitingSince, int attempt)
{
    auto& since = *static_cast<std::chrono::steady_clock::time_point*>(waitingSince);
    const auto now = std::chrono::steady_clock::now();
    if (attempt == 0)
        since = now;
    std::this_thread::sleep_for(std::chrono::microseconds(attempt < 20 ? 100 : 1000));
    return now - since < Patience;
}

} // namespace

SqliteRows::~SqliteRows()
{
    sqlite3_reset(m_statement);
    sqlite3_clear_bindings(m_statement);
}

bool SqliteRows::Next()
{
    const int result = sqlite3_step(m_statement);
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        Check(result, sqlite3_db_handle(m_statement));
    return result == SQLITE_ROW;
}

int64_t SqliteRows::GetInteger(int column) const
{
    return sqlite3_column_int64(m_statement, column);
}

std::string_view SqliteRows::GetText(int column) const
{
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(m_statement, column));
    return {text ? text : "", static_cast<size_t>(sqlite3_column_bytes(m_statement, column))};
}

void SqliteRows::BindValue(int place, const Value& value)
{
    if (const std::string* text = value.As<std::string>())
        BindText(place, *text);
    else if (const int64_t* whole = value.As<int64_t>())
        BindInteger(place, *whole);
    else if (const double* fraction = value.As<double>())
        Check(sqlite3_bind_double(m_statement, place, *fraction), sqlite3_db_handle(m_statement));
    else
        throw StoreError("only numbers and texts can be looked up");
}

void SqliteRows::BindInteger(int place, int64_t value)
{
    Check(sqlite3_bind_int64(m_statement, place, value), sqlite3_db_handle(m_statement));
}

void SqliteRows::BindText(int place, std::string_view value)
{
    Check(sqlite3_bind_text64(m_statement, place, value.empty() ? "" : value.data(), value.size(), SQLITE_TRANSIENT,
                              SQLITE_UTF8),
          sqlite3_db_handle(m_statement));
}

void Sqlite::Close::operator()(sqlite3* database) const
{
    sqlite3_close(database);
}

void Sqlite::Close::operator()(sqlite3_stmt* statement) const
{
    sqlite3_finalize(statement);
}

Sqlite::Sqlite(const std::filesystem::path& file)
{
    MakePrivateFolder(file.parent_path());
    sqlite3* database = nullptr;
    const int opened = sqlite3_open_v2(file.c_str(), &database,
                                       SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr);
    m_database.reset(database);
    if (opened != SQLITE_OK)
        throw StoreError(fmt::format("{}: {}", file.string(), sqlite3_errstr(opened)));
    sqlite3_busy_handler(database, WaitForTurn, &m_waitingSince);
    // Readers and one writer don't wait for each other. What is committed is handed to the system at once, so that it
    // outlives the process; for a power cut it must also be synced, which is asked for where it counts.
    const char* settings = "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL";
    // A fresh file is taken by one game to be set up, and this is the one thing for which SQLite doesn't wait by
    // itself.
    for (int attempt = 0; sqlite3_exec(database, settings, nullptr, nullptr, nullptr) == SQLITE_BUSY; ++attempt)
        if (!WaitForTurn(&m_waitingSince, attempt))
            break;
    RunScript(settings);
}

void Sqlite::RunScript(const std::string& sql)
{
    Check(sqlite3_exec(m_database.get(), sql.c_str(), nullptr, nullptr, nullptr), m_database.get());
}

void Sqlite::Read(const std::function<void()>& work)
{
    Transact("BEGIN", work);
}

void Sqlite::Write(const std::function<void()>& work, Durability durability)
{
    if (std::exchange(m_durability, durability) != durability)
        RunScript(durability == Durability::PowerCut ? "PRAGMA synchronous = FULL" : "PRAGMA synchronous = NORMAL");
    Transact("BEGIN IMMEDIATE", work);
}

void Sqlite::Transact(const char* begin, const std::function<void()>& work)
{
    Run(begin);
    try {
        work();
        Run("COMMIT");
    } catch (...) {
        if (!sqlite3_get_autocommit(m_database.get())) // some failures have undone it already
            RunScript("ROLLBACK");
        throw;
    }
}

sqlite3_stmt* Sqlite::Prepare(std::string_view sql)
{
    auto& statement = m_statements[std::string(sql)];
    if (!statement) {
        sqlite3_stmt* prepared = nullptr;
        Check(sqlite3_prepare_v3(m_database.get(), sql.data(), static_cast<int>(sql.size()), SQLITE_PREPARE_PERSISTENT,
                                 &prepared, nullptr),
              m_database.get());
        statement.reset(prepared);
    }
    return statement.get();
}

} // namespace lantern
