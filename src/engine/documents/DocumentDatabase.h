// The documents of a world in their database. Whoever holds one of these has every right: the store's thread and the
// operators' tool. Games work through DocumentStore, which asks the rules.
//
// Each top-level field of a document is a row of its own, so that a small change to a large document stays small.
#pragma once

#include "engine/documents/DocumentRules.h"
#include "engine/documents/DocumentWorld.h"
#include "engine/documents/Sql.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <random>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace lantern {

// What a write will need, as far as that is known before it begins.
struct ExpectedWrite
{
    std::vector<DocumentReference> written; // all of them
    std::vector<DocumentReference> read;    // whose versions matter
    std::vector<std::string> fields;        // that change, in whichever document
};

class DocumentDatabase : private DocumentTransaction
{
public:
    // Makes what isn't there yet, and fills it as the world says.
    DocumentDatabase(const std::filesystem::path& place, const DocumentWorld& world);

    // One transaction each. What `work` throws undoes it and comes out here.
    void Read(const std::function<void(DocumentReader&)>& work);
    // `expected` names all that it is going to write, when that is known before: many may talk in a channel at once.
    void Write(const std::function<void(DocumentTransaction&)>& work, Durability durability = Durability::ProcessEnd,
               const std::vector<DocumentReference>& expected = {});

    // What the running transaction has changed so far. Measuring tells how large the documents have become.
    const std::vector<DocumentChange>& GetChanges() const { return m_changes; }
    const std::vector<DocumentChange>& MeasureChanges();

    bool HasNews() const { return m_hasNews; } // whether the last write changed what games listen to

    // Inside a transaction. What it has read or written already isn't asked for again.
    std::vector<DocumentVersion> GetVersions(const std::vector<DocumentReference>& documents);
    DocumentVersion GetVersion(const DocumentReference& document) { return GetVersions({document}).front(); }
    // Reads all that the write needs at once.
    void ReadAhead(const ExpectedWrite& expected);

    bool IsWatched(const DocumentReference& document) const;

    // Which watched documents others have changed since this was last asked. None when it may be any.
    std::optional<std::vector<DocumentReference>> TakeChanges();

    Sql& GetSql() { return *m_sql; }

private:
    DocumentSnapshot Get(const DocumentReference& document, const std::vector<std::string>& fields = {}) override;
    std::vector<DocumentSnapshot> GetAll(const std::vector<DocumentReference>& documents,
                                         const std::vector<std::string>& fields) override;
    std::vector<DocumentSnapshot> Query(const DocumentQuery& query) override;
    void Merge(const DocumentReference& document, const Document& fields) override;
    void Remove(const DocumentReference& document) override;

    using Ids = std::vector<int64_t>;
    Ids FindIds(const DocumentQuery& query);
    Ids FindAny(const DocumentQuery& query);
    Ids FindAnywhere(const DocumentQuery& query, double lowest);

    struct Stored
    {
        DocumentVersion version;
        std::string collection;
        DocumentSnapshot snapshot;
        std::vector<std::string> unreadable;                 // fields that it lacks
        std::unordered_map<std::string, int64_t> bytes = {}; // that each field takes
    };
    std::vector<Stored> ReadAll(const SqlStatement& condition, const std::vector<std::string>& fields);
    Stored ReadOne(const DocumentReference& document, const std::vector<std::string>& fields);
    Stored ReadForChange(const DocumentReference& document, const std::vector<std::string>& fields);
    void KnowSize(const DocumentVersion& version);
    void Grow(int64_t id, int64_t bytes);
    void RememberSizes();
    static void ReadField(Stored& stored, std::string_view name, std::string_view value);
    void RemoveUnreadable(int64_t id, const std::string& name, const Value& written);
    void WriteField(int64_t id, const DocumentReference& document, const std::string& name, Document before,
                    Document after);
    const DocumentTail* FindTail(const DocumentReference& document) const;
    void Shorten(const DocumentReference& document, const DocumentVersion& version);
    void BeginAnew(); // a transaction
    void RaiseVersions(bool isTalk);
    void NoteVersion(const DocumentReference& document, DocumentVersion version);
    void AnnounceChanges();
    DocumentChange& NoteChange(const DocumentReference& document, bool existed, bool exists);

    const std::unique_ptr<Sql> m_sql;
    const std::vector<DocumentIndex> m_indexes;
    const std::vector<DocumentTail> m_tails;
    const std::vector<DocumentReference> m_watched;
    const std::vector<DocumentIndex> m_marks;
    const std::shared_ptr<WorldMemory> m_memory;
    std::vector<DocumentChange> m_changes;
    bool m_hasNews = false;
    std::unordered_map<std::string, size_t> m_changePlaces;      // by document
    std::unordered_map<std::string, DocumentVersion> m_versions; // the same, as the running transaction sees them
    std::unordered_map<std::string, Stored> m_ahead;             // the same, read ahead, until they change
    std::vector<std::string> m_fieldsAhead;                      // with these fields
    std::unordered_map<int64_t, int64_t> m_sizes; // of the documents that it changes, where they are known
    std::set<int64_t> m_raised;                   // documents of which it makes a new version
    std::mt19937_64 m_random;
};

} // namespace lantern
