#include "engine/documents/DatabaseWorld.h"

#include "engine/async/Scheduler.h"
#include "engine/device/Clock.h"
#include "engine/device/Log.h"

#include <fmt/chrono.h>
#include <utility>

namespace lantern {

namespace {

constexpr std::chrono::minutes MaintenanceInterval{10};
constexpr std::chrono::minutes RetryDelay{1};

void Demand(const Refusal& refusal)
{
    if (refusal)
        throw AccessDenied(*refusal);
}

// Shows what the rules let the user see.
class GuardedReader : public DocumentReader
{
public:
    GuardedReader(const DocumentRules& rules, const AccessContext& context) : m_rules(rules), m_context(context) {}

    DocumentSnapshot Get(const DocumentReference& document, const std::vector<std::string>& fields) override
    {
        DocumentSnapshot snapshot = m_context.documents.Get(document, fields);
        Demand(m_rules.CheckRead(m_context, document, snapshot.data));
        return snapshot;
    }

    std::vector<DocumentSnapshot> GetAll(const std::vector<DocumentReference>& documents,
                                         const std::vector<std::string>& fields) override
    {
        std::vector<DocumentSnapshot> snapshots = m_context.documents.GetAll(documents, fields);
        for (size_t i = 0; i < documents.size(); ++i)
            Demand(m_rules.CheckRead(m_context, documents[i], snapshots[i].data));
        return snapshots;
    }

    std::vector<DocumentSnapshot> Query(const DocumentQuery& asked) override
    {
        DocumentQuery query = asked;
        Demand(m_rules.CheckQuery(m_context, query));
        std::vector<DocumentSnapshot> found = m_context.documents.Query(query);
        for (DocumentSnapshot& snapshot : found)
            Demand(m_rules.CheckRead(m_context, {query.collection, snapshot.id}, snapshot.data));
        return found;
    }

private:
    const DocumentRules& m_rules;
    const AccessContext& m_context;
};

// Writes almost freely: the changes are judged as a whole at the end.
class GuardedTransaction : public DocumentTransaction
{
public:
    GuardedTransaction(const DocumentRules& rules, GuardedReader& reader, DocumentTransaction& documents)
        : m_rules(rules),
          m_reader(reader),
          m_documents(documents)
    {
    }

    DocumentSnapshot Get(const DocumentReference& document, const std::vector<std::string>& fields) override
    {
        return m_reader.Get(document, fields);
    }
    std::vector<DocumentSnapshot> Query(const DocumentQuery& query) override { return m_reader.Query(query); }
    void Merge(const DocumentReference& document, const Document& fields) override
    {
        Demand(m_rules.CheckFields(document, fields));
        m_documents.Merge(document, fields);
    }
    void Remove(const DocumentReference& document) override { m_documents.Remove(document); }

private:
    const DocumentRules& m_rules;
    GuardedReader& m_reader;
    DocumentTransaction& m_documents;
};

} // namespace

DatabaseWorld::DatabaseWorld(const std::filesystem::path& place, const WorldDefinition& world)
    : m_place(place),
      m_world(world),
      m_database(place, world),
      m_accounts(m_database.GetSql(), world)
{
}

DatabaseWorld::~DatabaseWorld()
{
    m_worker = {};
    if (m_work != Work::None)
        Scheduler::Get().EndWork();
}

void DatabaseWorld::Read(const std::string& session, const std::function<void(DocumentReader&)>& work, size_t mostRead)
try {
    m_database.Read(
        [&](DocumentReader& documents) {
            const AccessContext context{m_accounts.FindUser(session), documents, Clock::Get().GetUtcNow()};
            GuardedReader reader(GetRules(), context);
            work(reader);
        },
        mostRead);
} catch (const AccessDenied&) {
    Refuse(session);
}

void DatabaseWorld::CheckSize(const DocumentReference& document, size_t bytes) const
{
    Demand(GetRules().CheckSize(document, bytes));
}

bool DatabaseWorld::Write(const std::string& session, const std::function<void(DocumentTransaction&)>& work,
                          Durability durability, const ExpectedWrite& expected,
                          const std::optional<IdempotencyKey>& number)
try {
    bool isNew = false, isFoundOpen = false;
    m_database.Write(
        [&](DocumentTransaction& documents) {
            const auto readAhead = [&] { m_database.Prefetch(expected); };
            const std::optional<AccountTables::SessionInfo> user =
                number ? m_accounts.RenewSession(session, *number, readAhead) : m_accounts.RenewSession(session);
            isNew = user.has_value();
            isFoundOpen = false;
            if (!isNew)
                return;
            AccessContext context{user->player, documents, Clock::Get().GetUtcNow()};
            context.isClosed = [&] {
                if (!user->isMarked && m_world.cache->openAccounts.Find(session))
                    return false; // not closed since
                isFoundOpen = !GetRules().IsAccountClosed(context);
                return !isFoundOpen;
            };
            context.measure = [&](const auto& measured) { return m_database.Measure(measured); };
            GuardedReader reader(GetRules(), context);
            GuardedTransaction transaction(GetRules(), reader, documents);
            work(transaction);
            Demand(GetRules().CheckWrite(context, m_database.MeasureChanges()));
            Welcome(documents);
        },
        durability, expected);
    if (isFoundOpen)
        m_world.cache->openAccounts.Keep(session, true);
    m_hasOwnChanges |= !m_database.GetChanges().empty();
    return isNew;
} catch (const AccessDenied&) {
    Refuse(session);
}

// Reports a session that has ended as such: signing in again helps.
void DatabaseWorld::Refuse(const std::string& session)
{
    if (!session.empty() && m_accounts.FindUser(session).empty())
        throw SessionOver("this session has ended");
    throw;
}

void DatabaseWorld::Welcome(DocumentTransaction& documents)
{
    if (!m_world.onDocumentCreated)
        return;
    std::vector<DocumentReference> newcomers; // a copy: the callbacks add further changes
    for (const DocumentChange& change : m_database.GetChanges())
        if (!change.existed && change.exists)
            newcomers.push_back(change.document);
    m_database.ReadFreely();
    for (const DocumentReference& document : newcomers)
        m_world.onDocumentCreated(documents, document);
}

const DocumentRules& DatabaseWorld::GetRules() const
{
    if (!m_world.rules)
        throw AccessDenied("this world has no access rules");
    return *m_world.rules;
}

void DatabaseWorld::UseAccounts(const std::function<void(AccountRegister&)>& work)
{
    // Losing an account in a power cut would lose everything that belongs to it.
    m_database.GetSql().WriteReadCommitted([&] { work(m_accounts); }, Durability::PowerCut);
}

void DatabaseWorld::KeepConsent(std::string_view mark, std::string_view subject, std::string_view accessToken)
{
    m_database.GetSql().WriteReadCommitted([&] { m_accounts.KeepConsent(mark, subject, accessToken); },
                                           Durability::PowerCut);
}

bool DatabaseWorld::HasChanged()
{
    const auto changes = m_database.TakeChanges();
    return std::exchange(m_hasOwnChanges, false) || !changes || !changes->empty();
}

std::optional<DocumentSnapshot> DatabaseWorld::ReadUpdate(const std::string& session, const DocumentReference& document,
                                                          std::optional<DocumentVersion>& seen)
{
    std::optional<DocumentSnapshot> news;
    DocumentVersion version;
    Read(session, [&](DocumentReader& documents) {
        version = m_database.GetVersion(document);
        if (seen != version)
            news = documents.Get(document);
    });
    seen = version;
    return news;
}

// The work has a thread and a connection of its own, so that other operations wait for one of its steps at most.
void DatabaseWorld::Maintain()
{
    if (m_work == Work::Told) { // subscribers have been notified since the last call
        m_work = Work::None;
        Scheduler::Get().EndWork();
    }
    const UtcTime now = Clock::Get().GetUtcNow();
    if (m_work == Work::Begun && m_isWorkDone) {
        m_work = Work::Told;
        if (!m_hasFailed)
            m_lastMaintenance = now;
    }
    if (m_work != Work::None || m_world.maintenance.empty())
        return;
    if (now >= m_begun && now - m_begun < (m_hasFailed ? RetryDelay : MaintenanceInterval))
        return;
    if (!m_database.GetSql().TryLockMaintenance()) {
        m_lastMaintenance = UtcTime(); // after an outage another process may have taken over
        return;
    }
    m_begun = now;
    if (m_lastMaintenance == UtcTime())
        m_lastMaintenance = now; // another process did it until now
    m_work = Work::Begun;
    m_isWorkDone = false;
    Scheduler::Get().BeginWork();
    m_worker = std::jthread([this, since = m_lastMaintenance](std::stop_token stop) {
        m_hasFailed = true;
        try {
            DoWork(stop);
            m_hasFailed = false;
        } catch (const std::exception& error) {
            LogProblem(fmt::format("World maintenance failed, last success {:%F %H:%M} UTC: {}", since, error.what()));
        }
        m_isWorkDone = true;
    });
}

void DatabaseWorld::DoWork(std::stop_token stop) const
{
    DocumentDatabase database(m_place, m_world);
    database.GetSql().CopyDaily(stop);
    AccountTables(database.GetSql(), m_world).ForgetOldTokens();
    // False when there was nothing to do, or on a stop request: then the next run goes on.
    const auto doPart = [&](const auto& look) {
        MaintenanceSteps steps;
        if (!stop.stop_requested())
            database.Read([&](DocumentReader& documents) { steps = look(documents); });
        for (const auto& step : steps) {
            if (stop.stop_requested())
                return false;
            try {
                database.Write(step);
            } catch (const ValueUnreadable& error) { // the others don't wait for this one
                LogProblem(error.what());
            }
        }
        return !steps.empty();
    };
    for (const auto& look : m_world.maintenance)
        doPart([&](DocumentReader& documents) { return look(documents, Clock::Get().GetUtcNow()); });
    while (m_world.migrate && doPart(m_world.migrate)) {
    }
}

} // namespace lantern
