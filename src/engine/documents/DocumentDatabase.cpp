#include "engine/documents/DocumentDatabase.h"

#include "engine/documents/DocumentWriteLock.h"
#include "engine/documents/WorldSchema.h"

#include <algorithm>
#include <utility>

namespace lantern {

DocumentDatabase::DocumentDatabase(const std::filesystem::path& place, const WorldDefinition& world)
    : m_sql(OpenSql(place)),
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

void DocumentDatabase::Read(const std::function<void(DocumentReader&)>& work, size_t mostRead)
{
    m_sql->Read([&] {
        m_transaction.Begin(mostRead);
        work(m_transaction);
    });
}

void DocumentDatabase::Write(const std::function<void(DocumentTransaction&)>& work, Durability durability,
                             const ExpectedWrite& expected)
{
    bool isReadAhead = m_sql->HasSingleWriter() && !expected.written.empty();
    if (isReadAhead) // reading before the write lock doesn't block other writers
        m_sql->Read([&] {
            m_transaction.Begin(expected.maxBytesRead);
            m_transaction.ReadAhead(expected);
            m_transaction.LearnSizes(expected.written);
        });

    const auto isChannel = [this](const DocumentReference& document) { return IsAppendOnly(document); };
    const bool isTalk = !expected.written.empty() && std::ranges::all_of(expected.written, isChannel);
    bool isRepeated = false;
    std::optional<DocumentWriteLock> lock;
    const auto attempt = [&] {
        if (std::exchange(isRepeated, true) && !lock)
            lock.emplace(GetChanges()); // after a conflict
        if (std::exchange(isReadAhead, false))
            m_transaction.BeginWithKnown(expected.maxBytesRead);
        else
            m_transaction.Begin(expected.maxBytesRead);
        work(m_transaction);
        m_transaction.Finish(isTalk);
        m_notifications.Announce(GetChanges());
        if (durability == Durability::ProcessEnd &&
            std::ranges::all_of(GetChanges(), isChannel, &DocumentChange::document))
            m_sql->AllowAsyncCommit(); // a crash may lose chat messages, which are too many to wait for the disk
    };
    if (isTalk) // appended fields don't depend on each other
        return m_sql->WriteReadCommitted(attempt, durability);
    m_sql->Write(attempt, durability);
    m_transaction.RememberSizes();
}

} // namespace lantern
