#include "engine/documents/DocumentStore.h"

#include "engine/documents/DatabaseWorld.h"
#include "engine/documents/StoreWorker.h"

namespace lantern {

void WriteBatch::Apply(DocumentTransaction& documents) const
{
    for (const Write& write : m_writes)
        if (write.fields)
            documents.Merge(write.document, *write.fields);
        else
            documents.Remove(write.document);
}

DocumentStore::DocumentStore(std::filesystem::path file, WorldDefinition world)
    : DocumentStore([=](BackendStatus&) { return std::make_unique<DatabaseWorld>(file, world); })
{
}

DocumentStore::DocumentStore(std::function<std::unique_ptr<WorldBackend>(BackendStatus&)> open)
    : m_worker(std::make_unique<StoreWorker>(std::move(open)))
{
}

DocumentStore::~DocumentStore() = default;

bool DocumentStore::IsReachable() const
{
    return m_worker->GetStatus().isReachable;
}

bool DocumentStore::IsRolledBack() const
{
    return m_worker->GetStatus().isRolledBack;
}

Task<> DocumentStore::Run(std::function<void(WorldBackend&)> work)
{
    const auto finished = std::make_shared<Pending<std::exception_ptr>>(); // outlives a cancelled task
    m_worker->Run(std::move(work), [finished](std::exception_ptr error) { finished->Set(error); });
    if (const std::exception_ptr error = co_await *finished)
        std::rethrow_exception(error);
}

Task<> DocumentStore::Read(std::function<void(DocumentReader&)> work)
{
    return Run([session = m_session, work = std::move(work)](WorldBackend& backend) { backend.Read(session, work); });
}

Task<> DocumentStore::Write(std::function<void(DocumentTransaction&)> work, Durability durability)
{
    return Run([session = m_session, work = std::move(work), durability](WorldBackend& backend) {
        backend.Write(session, work, durability);
    });
}

Task<> DocumentStore::UseAccounts(std::function<void(AccountRegister&)> work)
{
    return Run([work = std::move(work)](WorldBackend& backend) { backend.UseAccounts(work); });
}

Task<DocumentSnapshot> DocumentStore::Get(DocumentReference document)
{
    const auto snapshot = std::make_shared<DocumentSnapshot>();
    co_await Read([=](DocumentReader& documents) { *snapshot = documents.Get(document); });
    co_return std::move(*snapshot);
}

Task<std::vector<DocumentSnapshot>> DocumentStore::Query(DocumentQuery query)
{
    const auto found = std::make_shared<std::vector<DocumentSnapshot>>();
    co_await Read([=](DocumentReader& documents) { *found = documents.Query(query); });
    co_return std::move(*found);
}

Task<> DocumentStore::Merge(DocumentReference document, Document fields)
{
    WriteBatch batch;
    batch.Merge(std::move(document), std::move(fields));
    return Commit(std::move(batch));
}

Task<> DocumentStore::Remove(DocumentReference document)
{
    WriteBatch batch;
    batch.Remove(std::move(document));
    return Commit(std::move(batch));
}

Task<> DocumentStore::Commit(WriteBatch batch, Durability durability)
{
    const auto shared = std::make_shared<WriteBatch>(std::move(batch)); // functions are copied, large documents aren't
    return Write([shared](DocumentTransaction& documents) { shared->Apply(documents); }, durability);
}

DocumentListener DocumentStore::Listen(DocumentReference document,
                                       std::function<void(const DocumentSnapshot&)> callback)
{
    const auto active = std::make_shared<std::atomic<bool>>(true);
    m_worker->Subscribe(std::make_shared<DocumentSubscription>(
        DocumentSubscription{std::move(document), m_session, std::move(callback), active, std::nullopt}));
    return DocumentListener(active);
}

} // namespace lantern
