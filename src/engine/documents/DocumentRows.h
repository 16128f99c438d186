// Stores documents as rows: one for each document, and one for each of its top-level fields, so that a small change to
// a large document stays small.
#pragma once

#include "engine/documents/Sql.h"

#include <cstdint>
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace lantern {

constexpr size_t AnySize = std::numeric_limits<size_t>::max();

struct StoredDocument
{
    DocumentReference GetReference() const { return {collection, snapshot.id}; }

    DocumentVersion version;
    std::string collection;
    DocumentSnapshot snapshot;
    std::vector<std::string> unreadable = {};            // fields that the snapshot lacks
    std::unordered_map<std::string, int64_t> bytes = {}; // stored size of each field
};

class DocumentRows
{
public:
    explicit DocumentRows(Sql& sql) : m_sql(sql) {}

    // From here on, reading more than `bytes` throws AccessDenied.
    void SetReadLimit(size_t bytes);
    void CountRead(size_t bytes);

    // The existing ones, by ascending id. `fields` names the top-level fields to read; none means all.
    std::vector<StoredDocument> Read(const SqlStatement& condition, const std::vector<std::string>& fields);
    std::vector<StoredDocument> Read(const std::vector<DocumentReference>& documents,
                                     const std::vector<std::string>& fields);
    std::vector<std::pair<DocumentReference, DocumentVersion>>
    ReadVersions(const std::vector<DocumentReference>& documents);
    int64_t Measure(int64_t document); // stored size in bytes
    int64_t Measure(const std::vector<DocumentReference>& documents);

    DocumentVersion Create(const DocumentReference& document);
    void Remove(int64_t document);
    void IncrementVersion(int64_t document);
    // Returns by how many bytes the document has grown. Without a value the field is deleted.
    int64_t WriteField(StoredDocument& stored, const std::string& name, const Value* value);
    void DeleteAllButLast(int64_t document, size_t fields); // by name
    void DeleteOrphans(int64_t document);                   // fields whose document has been deleted

private:
    Sql& m_sql;
    size_t m_bytesRead = 0;
    size_t m_readLimit = AnySize;
};

} // namespace lantern
