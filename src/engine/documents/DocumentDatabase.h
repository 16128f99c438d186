// The documents of a world in their database. Whoever holds one of these has every right: the store's thread and the
// operators' tool. Games work through DocumentStore, which asks the rules.
//
// This runs transactions. What one has read and changed stands in RunningTransaction, how documents are kept in
// DocumentRows, how they are found in DocumentSearch, how large they are in DocumentSizes, who is told in
// ChangeNotifications.
#pragma once

#include "engine/documents/ChangeNotifications.h"
#include "engine/documents/RunningTransaction.h"
#include "engine/documents/Sql.h"
#include "engine/documents/WorldDefinition.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace lantern {

class DocumentDatabase
{
public:
    // Makes what isn't there yet, and fills it as the world says.
    DocumentDatabase(const std::filesystem::path& place, const WorldDefinition& world);

    // One transaction each. What `work` throws undoes it and comes out here. Whoever reads more than he may is refused
    // while he does so.
    void Read(const std::function<void(DocumentReader&)>& work, size_t mostRead = AnySize);
    // When `expected` names all documents that change and all are append-only, PostgreSQL runs such writes in parallel.
    void Write(const std::function<void(DocumentTransaction&)>& work, Durability durability = Durability::ProcessEnd,
               const ExpectedWrite& expected = {});

    // What the running transaction has changed so far. Measuring tells how large the documents have become.
    const std::vector<DocumentChange>& GetChanges() const { return m_transaction.GetChanges(); }
    const std::vector<DocumentChange>& MeasureChanges() { return m_transaction.MeasureChanges(); }

    // Inside a transaction.
    std::vector<DocumentVersion> GetVersions(const std::vector<DocumentReference>& documents)
    {
        return m_transaction.GetVersions(documents);
    }
    DocumentVersion GetVersion(const DocumentReference& document) { return GetVersions({document}).front(); }
    // Reads all that the write needs at once.
    void Prefetch(const ExpectedWrite& expected) { m_transaction.ReadAhead(expected); }
    void ReadFreely() { m_transaction.ReadFreely(); } // the rest is the world's own work

    bool IsAppendOnly(const DocumentReference& document) const { return m_transaction.IsAppendOnly(document); }
    bool IsWatched(const DocumentReference& document) const { return m_notifications.IsWatched(document); }
    // Whether the last write changed what games listen to.
    bool HasUpdates() const { return m_notifications.HasAnnounced(); }
    // Which watched documents others have changed since this was last asked. None when it may be any.
    std::optional<std::vector<DocumentReference>> TakeChanges() { return m_notifications.Take(); }

    Sql& GetSql() { return *m_sql; }

private:
    const std::unique_ptr<Sql> m_sql;
    ChangeNotifications m_notifications;
    RunningTransaction m_transaction;
};

} // namespace lantern
