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

void ThrowIfRefused(const Refusal& refusal)
{
    if (refusal)
        throw AccessDenied(*refusal);
}

// Applies the read rules.
class GuardedReader : public DocumentReader
{
public:
    GuardedReader(const DocumentRules& rules, const AccessContext& context) : m_rules(rules), m_context(context) {}

    DocumentSnapshot Get(const DocumentReference& document, const std::vector<std::string>& fields) override
    {
        DocumentSnapshot snapshot = m_context.documents.Get(document, fields);
        ThrowIfRefused(m_rules.CheckRead(m_context, document, snapshot.data));
        return snapshot;
    }

    std::vector<DocumentSnapshot> GetAll(const std::vector<DocumentReference>& documents,
                                         const std::vector<std::string>& fields) override
    {
        std::vector<DocumentSnapshot> snapshots = m_context.documents.GetAll(documents, fields);
        for (size_t i = 0; i < documents.size(); ++i)
            ThrowIfRefused(m_rules.CheckRead(m_context, documents[i], snapshots[i].data));
        return snapshots;
    }

    std::vector<DocumentSnapshot> Query(const DocumentQuery& requested) override
    {
        DocumentQuery query = requested;
        ThrowIfRefused(m_rules.CheckQuery(m_context, query));
        std::vector<DocumentSnapshot> found = m_context.documents.Query(query);
        for (DocumentSnapshot& snapshot : found)
            ThrowIfRefused(m_rules.CheckRead(m_context, {query.collection, snapshot.id}, snapshot.data));
        return found;
    }

private:
    const DocumentRules& m_rules;
    const AccessContext& m_context;
};

// Only checks the limits of fields: the write rules check all changes together at the end.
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
        ThrowIfRefused(m_rules.CheckFields(document, fields));
        m_documents.Merge(document, fields);
    }
    void Remove(const DocumentReference& document) override { m_documents.Remove(document); }

private:
    const DocumentRules& m_rules;
    GuardedReader& m_reader;
    DocumentTransaction& m_documents;
};

} // namespace

DatabaseWorld::DatabaseWorld(const std::filesystem::path& path, const WorldDefinition& world)
    : m_path(path),
      m_world(world),
      m_database(path, world),
      m_accounts(m_database.GetSql(), world)
{
}

DatabaseWorld::~DatabaseWorld()
{
    m_maintenanceThread = {};
    if (m_maintenance != Maintenance::Idle)
        Scheduler::Get().EndWork();
}

void DatabaseWorld::Read(const std::string& session, const std::function<void(DocumentReader&)>& work,
                         size_t maxBytesRead)
try {
    m_database.Read(
        [&](DocumentReader& documents) {
            const AccessContext context{m_accounts.FindUser(session), documents, Clock::Get().GetUtcNow()};
            GuardedReader reader(GetRules(), context);
            work(reader);
        },
        maxBytesRead);
} catch (const AccessDenied&) {
    RethrowRefusal(session);
}

void DatabaseWorld::CheckSize(const DocumentReference& document, size_t bytes) const
{
    ThrowIfRefused(GetRules().CheckSize(document, bytes));
}

bool DatabaseWorld::Write(const std::string& session, const std::function<void(DocumentTransaction&)>& work,
                          Durability durability, const ExpectedWrite& expected,
                          const std::optional<IdempotencyKey>& idempotencyKey)
try {
    bool isNew = false, isFoundUnblocked = false;
    m_database.Write(
        [&](DocumentTransaction& documents) {
            const auto prefetch = [&] { m_database.Prefetch(expected); };
            const std::optional<AccountTables::SessionInfo> user =
                idempotencyKey ? m_accounts.RecordWrite(session, *idempotencyKey, prefetch)
                               : m_accounts.RenewSession(session);
            isNew = user.has_value();
            isFoundUnblocked = false;
            if (!isNew)
                return;
            AccessContext context{user->player, documents, Clock::Get().GetUtcNow()};
            context.isBlocked = [&] {
                if (!user->isFlagged && m_world.cache->unblockedSessions.Find(session))
                    return false;
                isFoundUnblocked = !GetRules().IsAccountBlocked(context);
                return !isFoundUnblocked;
            };
            context.measure = [&](const auto& measured) { return m_database.Measure(measured); };
            GuardedReader reader(GetRules(), context);
            GuardedTransaction transaction(GetRules(), reader, documents);
            work(transaction);
            ThrowIfRefused(GetRules().CheckWrite(context, m_database.MeasureChanges()));
            RunCreationHooks(documents);
        },
        durability, expected);
    if (isFoundUnblocked)
        m_world.cache->unblockedSessions.Set(session, true);
    m_hasOwnChanges |= !m_database.GetChanges().empty();
    return isNew;
} catch (const AccessDenied&) {
    RethrowRefusal(session);
}

// Instead of an AccessDenied that is being handled, throws SessionOver if that was its cause: signing in again helps.
void DatabaseWorld::RethrowRefusal(const std::string& session)
{
    if (!session.empty() && m_accounts.FindUser(session).empty())
        throw SessionOver("this session has ended");
    throw;
}

void DatabaseWorld::RunCreationHooks(DocumentTransaction& documents)
{
    if (!m_world.onDocumentCreated)
        return;
    std::vector<DocumentReference> created; // a copy: the hooks add further changes
    for (const DocumentChange& change : m_database.GetChanges())
        if (!change.existed && change.exists)
            created.push_back(change.document);
    m_database.LiftReadLimit();
    for (const DocumentReference& document : created)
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

void DatabaseWorld::StoreWebSignInResult(std::string_view hashedProof, std::string_view subject,
                                         std::string_view accessToken)
{
    m_database.GetSql().WriteReadCommitted([&] { m_accounts.StoreWebSignInResult(hashedProof, subject, accessToken); },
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
    std::optional<DocumentSnapshot> update;
    DocumentVersion version;
    Read(session, [&](DocumentReader& documents) {
        version = m_database.GetVersion(document);
        if (seen != version)
            update = documents.Get(document);
    });
    seen = version;
    return update;
}

// Maintenance has a thread and a connection of its own, so that other operations wait for one of its steps at most.
void DatabaseWorld::Maintain()
{
    if (m_maintenance == Maintenance::Notifying) { // subscribers have been notified since the last call
        m_maintenance = Maintenance::Idle;
        Scheduler::Get().EndWork();
    }
    const UtcTime now = Clock::Get().GetUtcNow();
    if (m_maintenance == Maintenance::Running && m_isMaintenanceDone) {
        m_maintenance = Maintenance::Notifying;
        if (!m_hasFailed)
            m_lastMaintenance = now;
    }
    if (m_maintenance != Maintenance::Idle || m_world.maintenance.empty())
        return;
    if (now >= m_maintenanceStart && now - m_maintenanceStart < (m_hasFailed ? RetryDelay : MaintenanceInterval))
        return;
    if (!m_database.GetSql().TryLockMaintenance()) {
        m_lastMaintenance = UtcTime(); // after an outage another process may have taken over
        return;
    }
    m_maintenanceStart = now;
    if (m_lastMaintenance == UtcTime())
        m_lastMaintenance = now; // another process did it until now
    m_maintenance = Maintenance::Running;
    m_isMaintenanceDone = false;
    Scheduler::Get().BeginWork();
    m_maintenanceThread = std::jthread([this, since = m_lastMaintenance](std::stop_token stop) {
        m_hasFailed = true;
        try {
            RunMaintenance(stop);
            m_hasFailed = false;
        } catch (const std::exception& error) {
            LogProblem(fmt::format("World maintenance failed, last success {:%F %H:%M} UTC: {}", fmt::gmtime(since),
                                   error.what()));
        }
        m_isMaintenanceDone = true;
    });
}

void DatabaseWorld::RunMaintenance(std::stop_token stop) const
{
    DocumentDatabase database(m_path, m_world);
    database.GetSql().MakeDailyBackup(stop);
    AccountTables(database.GetSql(), m_world).DeleteExpiredTokens();
    // False when there was nothing to do, or on a stop request: then the next run goes on.
    const auto runSteps = [&](const auto& plan) {
        MaintenanceSteps steps;
        if (!stop.stop_requested())
            database.Read([&](DocumentReader& documents) { steps = plan(documents); });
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
    for (const auto& plan : m_world.maintenance)
        runSteps([&](DocumentReader& documents) { return plan(documents, Clock::Get().GetUtcNow()); });
    while (m_world.migrate && runSteps(m_world.migrate)) {
    }
}

} // namespace lantern
