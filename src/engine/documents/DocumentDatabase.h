// The documents of a world in their file. Whoever holds one of these has every right: the store's thread and the
// operators' tool. Games work through DocumentStore, which asks the rules.
//
// Each top-level field of a document is a row of its own, so that a small change to a large document stays small.
#pragma once

#include "engine/documents/DocumentRules.h"
#include "engine/documents/DocumentWorld.h"
#include "engine/documents/Sqlite.h"

#include <filesystem>
#include <functional>
#include <random>
#include <string>
#include <unordered_map>
#include <vector>

namespace lantern {

class DocumentDatabase : private DocumentTransaction
{
public:
    // Makes the file when it isn't there, and fills it as the world says.
    DocumentDatabase(const std::filesystem::path& file, const DocumentWorld& world);

    // One transaction each. What `work` throws undoes it and comes out here.
    void Read(const std::function<void(DocumentReader&)>& work);
    void Write(const std::function<void(DocumentTransaction&)>& work, Durability durability = Durability::ProcessEnd);

    // What the running transaction has changed so far.
    const std::vector<DocumentChange>& GetChanges() const { return m_changes; }

    // Differs after every change of the document; equal values mean equal content. Inside a transaction.
    struct Version
    {
        int64_t document = 0; // 0: there is none
        int64_t change = 0;
        bool operator==(const Version&) const = default;
    };
    Version GetVersion(const DocumentReference& document);

    // Differs after every change that another connection made to the file.
    int64_t GetForeignChangeCount();

    Sqlite& GetSqlite() { return m_sqlite; }

private:
    DocumentSnapshot Get(const DocumentReference& document, const std::vector<std::string>& fields = {}) override;
    std::vector<DocumentSnapshot> Query(const DocumentQuery& query) override;
    void Merge(const DocumentReference& document, const Document& fields) override;
    void Remove(const DocumentReference& document) override;

    std::vector<int64_t> FindIds(const DocumentQuery& query);
    Document ReadFields(int64_t id, const std::vector<std::string>& names);
    void WriteField(int64_t id, const DocumentReference& document, const std::string& name, Document before,
                    Document after);
    DocumentChange& NoteChange(const DocumentReference& document, bool existed, bool exists);

    Sqlite m_sqlite;
    std::vector<DocumentIndex> m_indexes;
    std::vector<DocumentChange> m_changes;
    std::unordered_map<std::string, size_t> m_changePlaces; // by document
    std::mt19937_64 m_random;
};

} // namespace lantern
