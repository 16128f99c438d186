#include "engine/documents/Postgres.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cstdlib>
#include <fmt/format.h>
#include <libpq-fe.h>
#include <thread>
#include <utility>
#include <variant>

namespace lantern {

namespace {

constexpr std::chrono::seconds RetryTimeout{20}; // callers time out after 60
constexpr int MinAttempts = 5;                   // of a transaction: on a busy machine one may take all that time
constexpr size_t MaxPending = 1000;              // results: more could fill the buffers of both sides

// Every statement finds its rows by an index, whatever the planner knows about the tables: a scan would take long, and
// conflict with every writer to the table.
// Keepalives: when a client's machine dies, its transaction is soon rolled back and blocks no others.
constexpr const char* Settings = "SET enable_seqscan = off; SET enable_mergejoin = off; SET enable_hashjoin = off;"
                                 " SET plan_cache_mode = force_generic_plan; SET default_toast_compression = lz4;"
                                 " SET tcp_keepalives_idle = 10; SET tcp_keepalives_interval = 5;"
                                 " SET tcp_user_timeout = 20000; SELECT current_schema()";

constexpr std::string_view BeginRead = "BEGIN ISOLATION LEVEL REPEATABLE READ READ ONLY";

// A conflict with another transaction: a retry works.
struct Conflict : StoreError
{
    using StoreError::StoreError;
};

std::exception_ptr MakeError(const PGresult* result, const PGconn* connection)
{
    const auto read = [&](int field, const char* otherwise) {
        const char* text = PQresultErrorField(result, field);
        return std::string(text ? text : otherwise);
    };
    const std::string state = read(PG_DIAG_SQLSTATE, "");
    const std::string text = read(PG_DIAG_MESSAGE_PRIMARY, PQerrorMessage(connection)); // further ones quote values
    // Serialization failure, deadlock, and duplicates of a key, a table or another object.
    constexpr std::array<std::string_view, 5> conflicts{"40001", "40P01", "23505", "42P07", "42710"};
    if (std::ranges::count(conflicts, state))
        return std::make_exception_ptr(Conflict(text));
    // The connection failed, or the database is ending, starting, or has no room for another one.
    if (state.empty() || state.starts_with("08") || state.starts_with("57P") || state == "53300")
        return std::make_exception_ptr(ConnectionLost(text));
    if (state == "54000") // a value is too long for its index
        return std::make_exception_ptr(AccessDenied("the name is too long"));
    if (state == "53100")
        return std::make_exception_ptr(DiskFull(text));
    return std::make_exception_ptr(StoreError(text));
}

// "?" becomes "$1" and so on, "?2" becomes "$2".
std::string NumberParameters(std::string_view sql)
{
    std::string numbered;
    int number = 0;
    for (size_t i = 0; i < sql.size(); ++i) {
        numbered += sql[i] == '?' ? '$' : sql[i];
        if (sql[i] == '?' && (i + 1 == sql.size() || !std::isdigit(static_cast<unsigned char>(sql[i + 1]))))
            numbered += std::to_string(++number);
    }
    return numbered;
}

std::string WriteText(const SqlValue& value)
{
    return std::visit([](auto content) { return fmt::format("{}", content); }, value);
}

} // namespace

class PostgresCursor : public SqlCursor
{
public:
    PostgresCursor(Postgres& database, std::shared_ptr<const PostgresResult> result)
        : m_database(database),
          m_result(std::move(result))
    {
    }

    bool Next() override
    {
        if (!*m_result)
            m_database.ReceiveAll();
        return ++m_row < PQntuples(m_result->get());
    }
    int64_t GetInteger(int column) const override { return std::strtoll(Get(column), nullptr, 10); }
    double GetNumber(int column) const override { return std::strtod(Get(column), nullptr); }
    std::string_view GetText(int column) const override
    {
        return {Get(column), static_cast<size_t>(PQgetlength(m_result->get(), m_row, column))};
    }

private:
    const char* Get(int column) const { return PQgetvalue(m_result->get(), m_row, column); }

    Postgres& m_database;
    const std::shared_ptr<const PostgresResult> m_result; // empty until it has arrived
    int m_row = -1;
};

void PostgresDeleter::operator()(pg_conn* connection) const
{
    PQfinish(connection);
}

void PostgresDeleter::operator()(pg_result* result) const
{
    PQclear(result);
}

bool Postgres::IsAddress(std::string_view text)
{
    return text.starts_with("postgresql:") || text.starts_with("postgres:");
}

Postgres::Postgres(std::string address) : m_address(std::move(address))
{
    const std::unique_ptr<PQconninfoOption, decltype(&PQconninfoFree)> options(
        PQconninfoParse(m_address.c_str(), nullptr), PQconninfoFree);
    bool isValid = options != nullptr;
    for (const PQconninfoOption* option = options.get(); isValid && option->keyword; ++option) {
        const std::string_view name = option->keyword, value = option->val ? option->val : "";
        isValid = (name != "host" && name != "dbname") || value.find('@', 1) == std::string_view::npos;
    }
    if (!isValid) // the library would quote the password, or what it takes for the host
        throw StoreError("invalid database address; its password needs %40 for @, %2F for / and %25 for %");
    Connect();
}

void Postgres::Connect()
{
    // The address comes last, so that it can override the other settings.
    constexpr const char* words[] = {"connect_timeout",  "tcp_user_timeout", "keepalives_idle", "keepalives_interval",
                                     "application_name", "client_encoding",  "dbname",          nullptr};
    const char* const values[] = {"5", "20000", "10", "5", "lanternroad", "UTF8", m_address.c_str(), nullptr};
    m_connection.reset(PQconnectdbParams(words, values, 1));
    m_statements.clear();
    m_isListening = false;
    if (!IsConnected())
        throw ConnectionLost(PQerrorMessage(m_connection.get()));
    PQsetNoticeProcessor(m_connection.get(), [](void*, const char*) {}, nullptr);
    const PostgresResult world(PQexec(m_connection.get(), Settings));
    if (PQresultStatus(world.get()) != PGRES_TUPLES_OK)
        std::rethrow_exception(MakeError(world.get(), m_connection.get()));
    m_schema = PQgetvalue(world.get(), 0, 0);
    if (m_schema.empty())
        throw StoreError("the database has no schema to create tables in");
}

void Postgres::Reconnect(TimePoint deadline)
{
    for (;;)
        try {
            return Connect();
        } catch (const ConnectionLost&) {
            if (std::chrono::steady_clock::now() > deadline)
                throw;
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
}

bool Postgres::IsConnected() const
{
    return PQstatus(m_connection.get()) == CONNECTION_OK;
}

// --- transactions ---

void Postgres::Read(const std::function<void()>& work)
{
    TransactWithRetries(BeginRead, work);
}

void Postgres::Write(const std::function<void()>& work, Durability durability)
{
    Write("BEGIN ISOLATION LEVEL SERIALIZABLE", work, durability);
}

void Postgres::AllowAsyncCommit()
{
    Run("SET LOCAL synchronous_commit = off");
}

void Postgres::WriteReadCommitted(const std::function<void()>& work, Durability durability)
{
    Write("BEGIN ISOLATION LEVEL READ COMMITTED", work, durability);
}

void Postgres::Write(std::string_view begin, const std::function<void()>& work, Durability durability)
{
    TransactWithRetries(begin, [&] {
        if (durability == Durability::PowerCut) // for all else the database's own setting holds
            Run("SET LOCAL synchronous_commit = on");
        work();
    });
}

void Postgres::TransactWithRetries(std::string_view begin, const std::function<void()>& work)
{
    const TimePoint deadline = std::chrono::steady_clock::now() + RetryTimeout;
    for (int attempt = 1;; ++attempt)
        try {
            if (!IsConnected())
                Reconnect(deadline);
            return Transact(begin, work);
        } catch (const Conflict&) {
            if (attempt >= MinAttempts && std::chrono::steady_clock::now() > deadline)
                throw;
            std::this_thread::sleep_for(std::chrono::microseconds(m_random() % (200 * std::min(attempt, 50))));
        } catch (const ConnectionLost&) {
            // A commit may have arrived: only the caller knows whether the write may be repeated.
            if (m_isCommitting || std::chrono::steady_clock::now() > deadline)
                throw;
        }
}

void Postgres::Transact(std::string_view begin, const std::function<void()>& work)
{
    std::exception_ptr error;
    PQenterPipelineMode(m_connection.get());
    m_inTransaction = true;
    m_isCommitting = false;
    m_notifications.clear();
    try {
        Run(begin);
        work();
        m_isCommitting = begin != BeginRead;
        Run("COMMIT");
        // The database commits transactions with notifications one at a time. Sent after the commit, they don't hold
        // up other transactions while the disk is synced.
        for (const std::string& name : m_notifications)
            Run("SELECT pg_notify(?, ?)", m_schema, name);
    } catch (...) {
        error = std::current_exception();
    }
    EndPipeline();
    if (m_failure) // `work` may have replaced or swallowed it
        error = std::exchange(m_failure, nullptr);
    if (!error)
        return;
    if (PQtransactionStatus(m_connection.get()) != PQTRANS_IDLE)
        PostgresResult(PQexec(m_connection.get(), "ROLLBACK"));
    std::rethrow_exception(error);
}

// Reads all pending results, and leaves the pipeline mode.
void Postgres::EndPipeline()
{
    PQpipelineSync(m_connection.get());
    while (!m_pending.empty() && IsConnected())
        Receive();
    if (!m_pending.empty() && !m_failure)
        m_failure = std::make_exception_ptr(ConnectionLost("the connection to the database was lost"));
    const PostgresResult sync(PQgetResult(m_connection.get()));
    if (PQresultStatus(sync.get()) != PGRES_PIPELINE_SYNC || !PQexitPipelineMode(m_connection.get()))
        m_connection.reset(); // the next transaction would get the results of this one
    if (m_failure)
        for (const std::string& sql : m_newStatements)
            m_statements.erase(sql);
    m_newStatements.clear();
    m_pending.clear();
    m_inTransaction = false;
}

// --- statements ---

void Postgres::Execute(std::string_view sql, const std::vector<SqlValue>& values)
{
    if (!m_inTransaction)
        return Write([&] { Execute(sql, values); }, Durability::ProcessEnd);
    Send(sql, values, nullptr);
}

std::unique_ptr<SqlCursor> Postgres::Query(std::string_view sql, const std::vector<SqlValue>& values)
{
    const auto result = std::make_shared<PostgresResult>();
    if (m_inTransaction)
        Send(sql, values, result);
    else
        Read([&] { Send(sql, values, result); });
    return std::make_unique<PostgresCursor>(*this, result);
}

void Postgres::Send(std::string_view sql, const std::vector<SqlValue>& values, std::shared_ptr<PostgresResult> result)
{
    if (m_failure)
        std::rethrow_exception(m_failure);
    if (m_pending.size() > MaxPending)
        ReceiveAll();
    std::vector<std::string> texts;
    std::vector<const char*> pointers;
    texts.reserve(values.size());
    for (const SqlValue& value : values)
        pointers.push_back(texts.emplace_back(WriteText(value)).c_str());
    const std::string& name = Prepare(sql);
    if (!PQsendQueryPrepared(m_connection.get(), name.c_str(), static_cast<int>(pointers.size()), pointers.data(),
                             nullptr, nullptr, 0))
        throw ConnectionLost(PQerrorMessage(m_connection.get()));
    m_pending.push_back(std::move(result));
}

const std::string& Postgres::Prepare(std::string_view sql)
{
    std::string& name = m_statements[std::string(sql)];
    if (name.empty()) {
        name = "s" + std::to_string(++m_statementCount);
        m_newStatements.emplace_back(sql);
        if (!PQsendPrepare(m_connection.get(), name.c_str(), NumberParameters(sql).c_str(), 0, nullptr))
            throw ConnectionLost(PQerrorMessage(m_connection.get()));
        m_pending.emplace_back();
    }
    return name;
}

void Postgres::ReceiveAll()
{
    PQsendFlushRequest(m_connection.get());
    while (!m_pending.empty())
        Receive();
    if (m_failure)
        std::rethrow_exception(m_failure);
}

// Receives the next result, or the first error.
void Postgres::Receive()
{
    PostgresResult result(PQgetResult(m_connection.get()));
    if (result)
        PostgresResult(PQgetResult(m_connection.get())); // null, which ends the result
    const ExecStatusType status = PQresultStatus(result.get());
    if (status != PGRES_COMMAND_OK && status != PGRES_TUPLES_OK && !m_failure)
        m_failure = MakeError(result.get(), m_connection.get());
    // An error would look like a result without rows.
    if (const auto target = std::move(m_pending.front()); target && !m_failure)
        *target = std::move(result);
    m_pending.pop_front();
}

void Postgres::RunScript(const std::string& sql)
{
    if (!m_inTransaction)
        return Write([&] { RunScript(sql); }, Durability::PowerCut);
    size_t begin = 0;
    for (size_t end; (end = sql.find(';', begin)) != std::string::npos; begin = end + 1)
        Run(std::string_view(sql).substr(begin, end - begin));
    if (sql.find_first_not_of(" \n", begin) != std::string::npos)
        Run(std::string_view(sql).substr(begin));
}

// --- the world ---

int64_t Postgres::GetTableVersion()
{
    SqlRows rows = Select("SELECT obj_description(to_regclass('document'), 'pg_class')");
    return rows.Next() ? rows.GetInteger(0) : 0;
}

void Postgres::SetTableVersion(int64_t version)
{
    Run(fmt::format("COMMENT ON TABLE document IS '{}'", version));
}

void Postgres::ResetIdSequence(const std::string& table)
{
    Run(fmt::format("SELECT setval(pg_get_serial_sequence('{0}', 'id'), (SELECT coalesce(max(id), 1) FROM {0}))",
                    table));
}

void Postgres::PreallocateIds(const std::string& table)
{
    constexpr int blockSize = 100;
    SqlRows rows = Select("SELECT seqrelid::regclass FROM pg_sequence"
                          " WHERE seqrelid = pg_get_serial_sequence(?, 'id')::regclass AND seqcache <> ?",
                          table, blockSize);
    if (rows.Next())
        RunScript(fmt::format("ALTER SEQUENCE {} CACHE {}", rows.GetText(0), blockSize));
}

void Postgres::Notify(const std::string& name)
{
    m_notifications.push_back(name);
}

std::optional<std::vector<std::string>> Postgres::TakeNotifications()
{
    if (!IsConnected())
        Connect();
    if (!m_isListening) {
        const std::unique_ptr<char, decltype(&PQfreemem)> name(
            PQescapeIdentifier(m_connection.get(), m_schema.data(), m_schema.size()), PQfreemem);
        RunScript(fmt::format("LISTEN {}", name.get()));
        m_isListening = true;
        return std::nullopt; // earlier changes weren't announced to this connection
    }
    std::vector<std::string> notifications;
    PQconsumeInput(m_connection.get());
    while (const std::unique_ptr<PGnotify, decltype(&PQfreemem)> note{PQnotifies(m_connection.get()), PQfreemem})
        notifications.emplace_back(note->extra);
    return notifications;
}

bool Postgres::TryLockMaintenance()
{
    const TimePoint now = std::chrono::steady_clock::now();
    if (now < m_nextLockAttempt)
        return false;
    m_nextLockAttempt = now + std::chrono::seconds(1);
    SqlRows rows = Select("SELECT pg_try_advisory_lock(hashtextextended(?, 0))::int", m_schema);
    return rows.Next() && rows.GetInteger(0) != 0;
}

} // namespace lantern
