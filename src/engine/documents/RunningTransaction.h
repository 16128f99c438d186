// The transaction that runs on a database: what it has read and changed so far, which the rules judge at its end. One
// of these serves all transactions of a database, one after the other.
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

// What a write will need, as far as that is known before it begins.
struct ExpectedWrite
{
    std::vector<DocumentReference> written = {}; // all of them
    std::vector<DocumentReference> read = {};    // whose versions matter
    std::vector<std::string> fields = {};        // that change, in whichever document; none means all
    size_t maxBytesRead = AnySize;               // bytes, before it is refused
};

class RunningTransaction : public DocumentTransaction
{
public:
    RunningTransaction(Sql& sql, const WorldDefinition& world);

    void Begin(size_t mostRead);
    void BeginWithKnown(size_t mostRead); // keeps what was read ahead and hasn't changed since
    void ReadAhead(const ExpectedWrite& expected);
    void LearnSizes(const std::vector<DocumentReference>& documents);
    void ReadFreely() { m_rows.AllowReading(AnySize); }
    // Writes what hasn't been written yet. It comes last, since other writers to the same documents wait from here on.
    // `isTalk`: only append-only documents were written.
    void Finish(bool isTalk);
    void RememberSizes(); // once all of it is stored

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
    struct Known
    {
        bool Has(const std::vector<std::string>& wanted) const;

        StoredDocument stored;
        std::vector<std::string> fields = {}; // that were read, ascending; none means all
        bool isFoundAsRead = true;            // searches find it by what is known here
    };
    using ByDocument = std::unordered_map<DocumentReference, Known>;
    void ReadMissing(ByDocument& known, std::span<const DocumentReference> documents,
                     const std::vector<std::string>& fields);
    Known& ReadForChange(const DocumentReference& document, const std::vector<std::string>& fields);
    void NoteVersion(const DocumentReference& document, DocumentVersion version);

    bool ChangeField(const DocumentReference& document, Known& known, const std::string& name, const Value& written);
    DocumentChange* FindChange(const DocumentReference& document);
    DocumentChange& NoteChange(const DocumentReference& document, bool existed, bool exists);
    void WriteFields();
    void Shorten(const DocumentReference& document, DocumentVersion version);
    const AppendOnlyRule* FindAppendOnlyRule(const DocumentReference& document) const;
    void MarkAccount(const DocumentReference& document, std::string_view field);

    Sql& m_sql;
    const std::vector<AppendOnlyRule> m_appendOnlyRules;
    const std::vector<DocumentIndex> m_accountBlockFields;
    DocumentRows m_rows;
    DocumentSearch m_search;
    DocumentSizes m_sizes;

    std::vector<DocumentChange> m_changes;
    std::unordered_map<DocumentReference, size_t> m_changePlaces;
    std::unordered_map<DocumentReference, DocumentVersion> m_versions; // as this transaction sees them
    std::set<int64_t> m_raised;                                        // documents of which it makes a new one
    ByDocument m_known;                                                // as they were before it changed them
    std::map<DocumentReference, std::set<std::string>> m_unwritten;    // fields that have changed
};

} // namespace lantern
