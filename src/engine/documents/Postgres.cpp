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

constexpr std::chrono::seconds Patience{20}; // callers time out after 60
constexpr int FewestAttempts = 5;            // of a transaction: on a busy machine one may take all that time
constexpr size_t MostWaiting = 1000;         // pending answers: more could fill the buffers of both sides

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
std::string NumberPlaces(std::string_view sql)
{
    std::string numbered;
    int place = 0;
    for (size_t i = 0; i < sql.size(); ++i) {
        numbered += sql[i] == '?' ? '$' : sql[i];
        if (sql[i] == '?' && (i + 1 == sql.size() || !std::isdigit(static_cast<unsigned char>(sql[i + 1]))))
            numbered += std::to_string(++place);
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
    PostgresCursor(Postgres& database, std::shared_ptr<const PostgresResult> answer)
        : m_database(database),
          m_answer(std::move(answer))
    {
    }

    bool Next() override
    {
        if (!*m_answer)
            m_database.ReceiveAll();
        return ++m_row < PQntuples(m_answer->get());
    }
    int64_t GetInteger(int column) const override { return std::strtoll(Get(column), nullptr, 10); }
    double GetNumber(int column) const override { return std::strtod(Get(column), nullptr); }
    std::string_view GetText(int column) const override
    {
        return {Get(column), static_cast<size_t>(PQgetlength(m_answer->get(), m_row, column))};
    }

private:
    const char* Get(int column) const { return PQgetvalue(m_answer->get(), m_row, column); }

    Postgres& m_database;
    const std::shared_ptr<const PostgresResult> m_answer; // empty until it has come
    int m_row = -1;
};

void PostgresEnd::operator()(pg_conn* connection) const
{
    PQfinish(connection);
}

void PostgresEnd::operator()(pg_result* result) const
{
    PQclear(result);
}

bool Postgres::IsAddress(std::string_view place)
{
    return place.starts_with("postgresql:") || place.starts_with("postgres:");
}

Postgres::Postgres(std::string address) : m_address(std::move(address))
{
    PQconninfoOption* options = PQconninfoParse(m_address.c_str(), nullptr);
    if (!options) // the library would explain it with parts of the address
        throw StoreError("invalid database address");
    PQconninfoFree(options);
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
    m_hears = false;
    if (!IsConnected())
        throw ConnectionLost(PQerrorMessage(m_connection.get()));
    PQsetNoticeProcessor(m_connection.get(), [](void*, const char*) {}, nullptr);
    const PostgresResult world(PQexec(m_connection.get(), Settings));
    if (PQresultStatus(world.get()) != PGRES_TUPLES_OK)
        std::rethrow_exception(MakeError(world.get(), m_connection.get()));
    m_world = PQgetvalue(world.get(), 0, 0);
    if (m_world.empty())
        throw StoreError("the database has no schema to create tables in");
}

void Postgres::Reconnect(Moment deadline)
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
    Transact(BeginRead, work);
}

void Postgres::Write(const std::function<void()>& work, Durability durability)
{
    WriteIn("BEGIN ISOLATION LEVEL SERIALIZABLE", work, durability);
}

void Postgres::AllowAsyncCommit()
{
    Run("SET LOCAL synchronous_commit = off");
}

void Postgres::WriteReadCommitted(const std::function<void()>& work, Durability durability)
{
    WriteIn("BEGIN ISOLATION LEVEL READ COMMITTED", work, durability);
}

void Postgres::WriteIn(std::string_view begin, const std::function<void()>& work, Durability durability)
{
    Transact(begin, [&] {
        if (durability == Durability::PowerCut) // for all else the database's own setting holds
            Run("SET LOCAL synchronous_commit = on");
        work();
    });
}

void Postgres::Transact(std::string_view begin, const std::function<void()>& work)
{
    const Moment deadline = std::chrono::steady_clock::now() + Patience;
    for (int attempt = 1;; ++attempt)
        try {
            if (!IsConnected())
                Reconnect(deadline);
            return Try(begin, work);
        } catch (const Conflict&) {
            if (attempt >= FewestAttempts && std::chrono::steady_clock::now() > deadline)
                throw;
            std::this_thread::sleep_for(std::chrono::microseconds(m_random() % (200 * std::min(attempt, 50))));
        } catch (const ConnectionLost&) {
            // A commit may have arrived: only the caller knows whether the write may be repeated.
            if (m_isCommitting || std::chrono::steady_clock::now() > deadline)
                throw;
        }
}

void Postgres::Try(std::string_view begin, const std::function<void()>& work)
{
    std::exception_ptr error;
    PQenterPipelineMode(m_connection.get());
    m_isInside = true;
    m_isCommitting = false;
    m_news.clear();
    try {
        Run(begin);
        work();
        m_isCommitting = begin != BeginRead;
        Run("COMMIT");
        // The database commits transactions with notifications one at a time. Sent after the commit, they don't hold
        // up other transactions while the disk is synced.
        for (const std::string& name : m_news)
            Run("SELECT pg_notify(?, ?)", m_world, name);
    } catch (...) {
        error = std::current_exception();
    }
    Settle();
    if (m_failure) // `work` may have replaced or swallowed it
        error = std::exchange(m_failure, nullptr);
    if (!error)
        return;
    if (PQtransactionStatus(m_connection.get()) != PQTRANS_IDLE)
        PostgresResult(PQexec(m_connection.get(), "ROLLBACK"));
    std::rethrow_exception(error);
}

// Reads all pending answers, and leaves the pipeline.
void Postgres::Settle()
{
    PQpipelineSync(m_connection.get());
    while (!m_waiting.empty() && IsConnected())
        Receive();
    if (!m_waiting.empty() && !m_failure)
        m_failure = std::make_exception_ptr(ConnectionLost("the connection to the database was lost"));
    const PostgresResult mark(PQgetResult(m_connection.get())); // that it is all
    if (PQresultStatus(mark.get()) != PGRES_PIPELINE_SYNC || !PQexitPipelineMode(m_connection.get()))
        m_connection.reset(); // the next transaction would get the answers of this one
    if (m_failure)
        for (const std::string& sql : m_newStatements)
            m_statements.erase(sql);
    m_newStatements.clear();
    m_waiting.clear();
    m_isInside = false;
}

// --- statements ---

void Postgres::Execute(std::string_view sql, const std::vector<SqlValue>& values)
{
    if (!m_isInside)
        return Write([&] { Execute(sql, values); }, Durability::ProcessEnd);
    Send(sql, values, nullptr);
}

std::unique_ptr<SqlCursor> Postgres::Ask(std::string_view sql, const std::vector<SqlValue>& values)
{
    const auto answer = std::make_shared<PostgresResult>();
    if (m_isInside)
        Send(sql, values, answer);
    else
        Read([&] { Send(sql, values, answer); });
    return std::make_unique<PostgresCursor>(*this, answer);
}

void Postgres::Send(std::string_view sql, const std::vector<SqlValue>& values, std::shared_ptr<PostgresResult> answer)
{
    if (m_failure)
        std::rethrow_exception(m_failure);
    if (m_waiting.size() > MostWaiting)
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
    m_waiting.push_back(std::move(answer));
}

const std::string& Postgres::Prepare(std::string_view sql)
{
    std::string& name = m_statements[std::string(sql)];
    if (name.empty()) {
        name = "s" + std::to_string(++m_statementCount);
        m_newStatements.emplace_back(sql);
        if (!PQsendPrepare(m_connection.get(), name.c_str(), NumberPlaces(sql).c_str(), 0, nullptr))
            throw ConnectionLost(PQerrorMessage(m_connection.get()));
        m_waiting.emplace_back();
    }
    return name;
}

void Postgres::ReceiveAll()
{
    PQsendFlushRequest(m_connection.get());
    while (!m_waiting.empty())
        Receive();
    if (m_failure)
        std::rethrow_exception(m_failure);
}

// The next answer. What is wrong with it is noted.
void Postgres::Receive()
{
    PostgresResult result(PQgetResult(m_connection.get()));
    if (result)
        PostgresResult(PQgetResult(m_connection.get())); // none, which ends the answer
    const ExecStatusType status = PQresultStatus(result.get());
    if (status != PGRES_COMMAND_OK && status != PGRES_TUPLES_OK && !m_failure)
        m_failure = MakeError(result.get(), m_connection.get());
    // One that is wrong would look as if it had no rows.
    if (const auto answer = std::move(m_waiting.front()); answer && !m_failure)
        *answer = std::move(result);
    m_waiting.pop_front();
}

void Postgres::RunScript(const std::string& sql)
{
    if (!m_isInside)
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
    constexpr int atOnce = 100; // that a connection takes for itself
    SqlRows rows = Select("SELECT seqrelid::regclass FROM pg_sequence"
                          " WHERE seqrelid = pg_get_serial_sequence(?, 'id')::regclass AND seqcache <> ?",
                          table, atOnce);
    if (rows.Next())
        RunScript(fmt::format("ALTER SEQUENCE {} CACHE {}", rows.GetText(0), atOnce));
}

void Postgres::Notify(const std::string& name)
{
    m_news.push_back(name);
}

std::optional<std::vector<std::string>> Postgres::TakeNotifications()
{
    if (!IsConnected())
        Connect();
    if (!m_hears) {
        const std::unique_ptr<char, decltype(&PQfreemem)> name(
            PQescapeIdentifier(m_connection.get(), m_world.data(), m_world.size()), PQfreemem);
        RunScript(fmt::format("LISTEN {}", name.get()));
        m_hears = true;
        return std::nullopt; // earlier changes weren't announced to this connection
    }
    std::vector<std::string> news;
    PQconsumeInput(m_connection.get());
    while (const std::unique_ptr<PGnotify, decltype(&PQfreemem)> note{PQnotifies(m_connection.get()), PQfreemem})
        news.emplace_back(note->extra);
    return news;
}

bool Postgres::TryLockMaintenance()
{
    const Moment now = std::chrono::steady_clock::now();
    if (now < m_nextUpkeep)
        return false;
    m_nextUpkeep = now + std::chrono::seconds(1);
    SqlRows rows = Select("SELECT pg_try_advisory_lock(hashtextextended(?, 0))::int", m_world);
    return rows.Next() && rows.GetInteger(0) != 0;
}

} // namespace lantern
