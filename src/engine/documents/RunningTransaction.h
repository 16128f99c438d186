// The state of the transaction that runs on a database: the documents that it has read, and its changes, which the
// access rules check before the commit. One object serves all transactions of a database, one after the other.
#pragma once

#include "engine/documents/DocumentRows.h"
#include "engine/documents/DocumentSearch.h"
#include "engine/documents/DocumentSizes.h"
#include "engine/documents/Sql.h"
#include "engine/documents/WorldDefinition.h"

#include <cstdint>
#include <map>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace lantern {

// What a write will need, as far as that is known in advance: to prefetch it.
struct ExpectedWrite
{
    std::vector<DocumentReference> written = {}; // all of them
    std::vector<DocumentReference> read = {};    // whose versions it checks
    std::vector<std::string> fields = {};        // that change, in any of the documents; none means all
    size_t maxBytesRead = AnySize;               // beyond that, the write is refused
};

class RunningTransaction : public DocumentTransaction
{
public:
    RunningTransaction(Sql& sql, const WorldDefinition& world);

    void Clear(); // releases what the last transaction has read and changed
    void Begin(size_t maxBytesRead);
    void BeginPrefetched(size_t maxBytesRead); // keeps the prefetched documents that haven't changed since
    void Prefetch(const ExpectedWrite& expected);
    void CacheSizes(const std::vector<DocumentReference>& documents);
    void LiftReadLimit() { m_rows.SetReadLimit(AnySize); }
    // Writes what hasn't been written yet. Call it last, since other writers to the same documents wait from here on.
    // `appendsOnly`: only append-only documents were written.
    void Finish(bool appendsOnly);
    void UpdateCachedSizes(); // after the commit

    const std::vector<DocumentChange>& GetChanges() const { return m_changes; }
    const std::vector<DocumentChange>& MeasureChanges();
    size_t Measure(const std::vector<DocumentReference>& documents); // all together
    std::vector<DocumentVersion> GetVersions(const std::vector<DocumentReference>& documents);
    bool IsAppendOnly(const DocumentReference& document) const { return FindAppendOnlyRule(document) != nullptr; }

    DocumentSnapshot Get(const DocumentReference& document, const std::vector<std::string>& fields = {}) override;
    std::vector<DocumentSnapshot> GetAll(const std::vector<DocumentReference>& documents,
                                         const std::vector<std::string>& fields) override;
    std::vector<DocumentSnapshot> Query(const DocumentQuery& query) override;
    void Merge(const DocumentReference& document, const Document& fields) override;
    void Remove(const DocumentReference& document) override;

private:
    struct CachedDocument
    {
        bool Has(const std::vector<std::string>& wanted) const;

        StoredDocument stored;
        std::vector<std::string> fields = {}; // that were read, ascending; none means all
        bool isIndexUpToDate = true;          // the index matches `stored`
    };
    using DocumentCache = std::unordered_map<DocumentReference, CachedDocument>;
    void ReadMissing(DocumentCache& cached, std::span<const DocumentReference> documents,
                     const std::vector<std::string>& fields);
    CachedDocument& ReadForWrite(const DocumentReference& document, const std::vector<std::string>& fields);
    void SetVersion(const DocumentReference& document, DocumentVersion version);

    bool ChangeField(const DocumentReference& document, CachedDocument& cached, const std::string& name,
                     const Value& written);
    DocumentChange* FindChange(const DocumentReference& document);
    DocumentChange& GetOrAddChange(const DocumentReference& document, bool existed, bool exists);
    void WriteFields();
    void DeleteOldFields(const DocumentReference& document, DocumentVersion version);
    const AppendOnlyRule* FindAppendOnlyRule(const DocumentReference& document) const;
    void FlagAccount(const DocumentReference& document, std::string_view field);

    Sql& m_sql;
    const std::vector<AppendOnlyRule> m_appendOnlyRules;
    const std::vector<DocumentIndex> m_accountBlockFields;
    DocumentRows m_rows;
    DocumentSearch m_search;
    DocumentSizes m_sizes;

    std::vector<DocumentChange> m_changes;
    std::unordered_map<DocumentReference, size_t> m_changeIndexes;
    std::unordered_map<DocumentReference, DocumentVersion> m_versions; // as this transaction sees them
    std::set<int64_t> m_incremented;                                   // documents that get a new version
    DocumentCache m_cached;                                            // as they were before the transaction
    std::map<DocumentReference, std::set<std::string>> m_unwritten;    // changed fields
};

} // namespace lantern
