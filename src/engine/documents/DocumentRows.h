// How documents are kept: a row for each, and one for each of its top-level fields, so that a small change to a large
// document stays small.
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
    std::vector<std::string> unreadable = {};            // fields that it lacks
    std::unordered_map<std::string, int64_t> bytes = {}; // that each field takes
};

class DocumentRows
{
public:
    explicit DocumentRows(Sql& sql) : m_sql(sql) {}

    // From here on, reading more bytes throws AccessDenied.
    void AllowReading(size_t most);
    void CountRead(size_t bytes);

    // Those that are there, by ascending number. `fields` names the top-level fields to read; none means all.
    std::vector<StoredDocument> Read(const SqlStatement& condition, const std::vector<std::string>& fields);
    std::vector<StoredDocument> Read(const std::vector<DocumentReference>& documents,
                                     const std::vector<std::string>& fields);
    std::vector<std::pair<DocumentReference, DocumentVersion>>
    ReadVersions(const std::vector<DocumentReference>& documents);
    int64_t Measure(int64_t document); // what it takes, in bytes
    int64_t Measure(const std::vector<DocumentReference>& documents);

    DocumentVersion Make(const DocumentReference& document);
    void Remove(int64_t document);
    void RaiseVersion(int64_t document);
    // Tells by how many bytes the document has grown. Without a value the field goes.
    int64_t WriteField(StoredDocument& stored, const std::string& name, const Value* value);
    void KeepLast(int64_t document, size_t fields); // by name
    void RemoveOrphans(int64_t document);           // fields whose document is gone

private:
    Sql& m_sql;
    size_t m_read = 0; // bytes, of as many as are allowed
    size_t m_mostRead = AnySize;
};

} // namespace lantern
