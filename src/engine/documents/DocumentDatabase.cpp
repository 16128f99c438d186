#include "engine/documents/DocumentDatabase.h"

#include "engine/documents/DocumentWriteLock.h"
#include "engine/documents/WorldSchema.h"

#include <algorithm>
#include <utility>

namespace lantern {

DocumentDatabase::DocumentDatabase(const std::filesystem::path& path, const WorldDefinition& world)
    : m_sql(OpenSql(path)),
      m_notifications(*m_sql, world),
      m_transaction(*m_sql, world)
{
    MigrateSchema(*m_sql, [&] {
        m_transaction.Begin(AnySize);
        if (world.initialize)
            world.initialize(m_transaction);
        m_transaction.Finish(false);
    });
}

void DocumentDatabase::Read(const std::function<void(DocumentReader&)>& work, size_t maxBytesRead)
{
    m_sql->Read([&] {
        m_transaction.Begin(maxBytesRead);
        work(m_transaction);
    });
}

void DocumentDatabase::Write(const std::function<void(DocumentTransaction&)>& work, Durability durability,
                             const ExpectedWrite& expected)
{
    bool isPrefetched = m_sql->HasSingleWriter() && !expected.written.empty();
    if (isPrefetched) // reading before the write lock doesn't block other writers
        m_sql->Read([&] {
            m_transaction.Begin(expected.maxBytesRead);
            m_transaction.Prefetch(expected);
            m_transaction.CacheSizes(expected.written);
        });

    const auto isAppendOnly = [this](const DocumentReference& document) { return IsAppendOnly(document); };
    const bool appendsOnly = !expected.written.empty() && std::ranges::all_of(expected.written, isAppendOnly);
    bool isRetry = false;
    std::optional<DocumentWriteLock> lock;
    const auto attempt = [&] {
        if (std::exchange(isRetry, true) && !lock)
            lock.emplace(GetChanges()); // after a conflict
        if (std::exchange(isPrefetched, false))
            m_transaction.BeginPrefetched(expected.maxBytesRead);
        else
            m_transaction.Begin(expected.maxBytesRead);
        work(m_transaction);
        m_transaction.Finish(appendsOnly);
        m_notifications.Announce(GetChanges());
        if (durability == Durability::ProcessEnd &&
            std::ranges::all_of(GetChanges(), isAppendOnly, &DocumentChange::document))
            m_sql->AllowAsyncCommit(); // a crash may lose chat messages, which are too many to wait for the disk
    };
    if (appendsOnly) // appended fields don't depend on each other
        return m_sql->WriteReadCommitted(attempt, durability);
    m_sql->Write(attempt, durability);
    m_transaction.UpdateCachedSizes();
}

} // namespace lantern
