// Runs transactions on the documents of a world's database, without access rules: for the store's thread and the
// operators' tool. Games use DocumentStore, which applies the rules.
//
// RunningTransaction holds what a transaction has read and changed, DocumentRows stores documents, DocumentSearch finds
// them, DocumentSizes measures them, ChangeNotifications announces their changes.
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
    // Creates the database and its tables if they are missing, and migrates older ones.
    DocumentDatabase(const std::filesystem::path& path, const WorldDefinition& world);

    // One transaction each. An exception of `work` rolls it back and is rethrown. Reading more than `maxBytesRead`
    // bytes throws AccessDenied.
    void Read(const std::function<void(DocumentReader&)>& work, size_t maxBytesRead = AnySize);
    // PostgreSQL runs writes in parallel if `expected` names all documents that change, and all are append-only.
    void Write(const std::function<void(DocumentTransaction&)>& work, Durability durability = Durability::ProcessEnd,
               const ExpectedWrite& expected = {});

    // What the running transaction has changed so far. Measuring tells how large the documents have become.
    const std::vector<DocumentChange>& GetChanges() const { return m_transaction.GetChanges(); }
    const std::vector<DocumentChange>& MeasureChanges() { return m_transaction.MeasureChanges(); }

    // Inside a transaction.
    size_t Measure(const std::vector<DocumentReference>& documents) { return m_transaction.Measure(documents); }
    std::vector<DocumentVersion> GetVersions(const std::vector<DocumentReference>& documents)
    {
        return m_transaction.GetVersions(documents);
    }
    DocumentVersion GetVersion(const DocumentReference& document) { return GetVersions({document}).front(); }
    // Reads all that the write needs at once.
    void Prefetch(const ExpectedWrite& expected) { m_transaction.Prefetch(expected); }
    void LiftReadLimit() { m_transaction.LiftReadLimit(); }

    void ReleaseMemory() { m_transaction.Clear(); } // of the last transaction
    bool IsAppendOnly(const DocumentReference& document) const { return m_transaction.IsAppendOnly(document); }
    bool IsWatched(const DocumentReference& document) const { return m_notifications.IsWatched(document); }
    // Whether the last write changed watched documents.
    bool HasUpdates() const { return m_notifications.HasAnnounced(); }
    // The watched documents that others have changed since the last call. Nullopt: any may have changed.
    std::optional<std::vector<DocumentReference>> TakeChanges() { return m_notifications.TakeChanges(); }

    Sql& GetSql() { return *m_sql; }

private:
    const std::unique_ptr<Sql> m_sql;
    ChangeNotifications m_notifications;
    RunningTransaction m_transaction;
};

} // namespace lantern
