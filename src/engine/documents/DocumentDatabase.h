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
#include <limits>
#include <memory>
#include <optional>
#include <random>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace lantern {

constexpr size_t AnySize = std::numeric_limits<size_t>::max();

// What a write will need, as far as that is known before it begins.
struct ExpectedWrite
{
    std::vector<DocumentReference> written = {}; // all of them
    std::vector<DocumentReference> read = {};    // whose versions matter
    std::vector<std::string> fields = {};        // that change, in whichever document; none means all
    size_t mostRead = AnySize;                   // bytes, before it is refused
};

class DocumentDatabase : private DocumentTransaction
{
public:
    // Makes what isn't there yet, and fills it as the world says.
    DocumentDatabase(const std::filesystem::path& place, const DocumentWorld& world);

    // One transaction each. What `work` throws undoes it and comes out here. Whoever reads more than he may is refused
    // while he does so.
    void Read(const std::function<void(DocumentReader&)>& work, size_t mostRead = AnySize);
    // Where all that it is going to write is known before, many may talk in a channel at once.
    void Write(const std::function<void(DocumentTransaction&)>& work, Durability durability = Durability::ProcessEnd,
               const ExpectedWrite& expected = {});

    // What the running transaction has changed so far. Measuring tells how large the documents have become.
    const std::vector<DocumentChange>& GetChanges() const { return m_changes; }
    const std::vector<DocumentChange>& MeasureChanges();

    bool HasNews() const { return m_hasNews; } // whether the last write changed what games listen to

    // Inside a transaction. What it has read or written already isn't asked for again.
    std::vector<DocumentVersion> GetVersions(const std::vector<DocumentReference>& documents);
    DocumentVersion GetVersion(const DocumentReference& document) { return GetVersions({document}).front(); }
    // Reads all that the write needs at once.
    void ReadAhead(const ExpectedWrite& expected);
    void ReadFreely() { m_mostRead = AnySize; } // the rest is the world's own work

    bool IsWatched(const DocumentReference& document) const;
    bool IsChannel(const DocumentReference& document) const { return FindTail(document) != nullptr; }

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
        bool Has(const std::vector<std::string>& wanted) const;

        DocumentVersion version;
        std::string collection;
        DocumentSnapshot snapshot;
        std::vector<std::string> unreadable = {};            // fields that it lacks
        std::unordered_map<std::string, int64_t> bytes = {}; // that each field takes
        std::vector<std::string> fields = {};                // that were read, ascending; none means all
        std::set<std::string> unwritten = {};                // fields that have changed since
        bool isWritten = false;                              // by the running transaction
    };
    std::vector<Stored> ReadAll(const SqlStatement& condition, const std::vector<std::string>& fields);
    Stored ReadOne(const DocumentReference& document, const std::vector<std::string>& fields);
    using ByDocument = std::unordered_map<std::string, Stored>;
    void ReadMissing(ByDocument& known, std::span<const DocumentReference> documents,
                     const std::vector<std::string>& fields);
    Stored& ReadForChange(const DocumentReference& document, const std::vector<std::string>& fields);
    void ForgetOutdated();
    int64_t MeasureSize(int64_t id);
    std::optional<int64_t> FindSize(const DocumentVersion& version);
    void Grow(int64_t id, int64_t bytes);
    void RememberSizes();
    static void ReadField(Stored& stored, std::string_view name, std::string_view value);
    void RemoveUnreadable(Stored& stored, const std::string& name, const Value& written);
    bool ChangeField(const DocumentReference& document, Stored& stored, const std::string& name, const Value& written);
    void WriteFields();
    void WriteField(const DocumentChange& change, Stored& stored, const std::string& name);
    void MarkAccount(const DocumentReference& document, std::string_view field);
    const DocumentTail* FindTail(const DocumentReference& document) const;
    void Shorten(const DocumentReference& document, DocumentVersion version);
    void BeginAnew(size_t mostRead); // a transaction
    void CountRead(size_t bytes);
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
    ByDocument m_known;                                          // as they were before it changed them
    std::vector<std::string> m_unwritten;                        // the same, that have unwritten fields
    std::unordered_map<int64_t, int64_t> m_sizes; // of the documents that it changes, where they are known
    std::set<int64_t> m_raised;                   // documents of which it makes a new version
    size_t m_read = 0;                            // bytes, of as many as it may
    size_t m_mostRead = AnySize;
    std::mt19937_64 m_random;
};

} // namespace lantern
