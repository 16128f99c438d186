#include "engine/documents/DocumentRows.h"

#include "engine/device/Log.h"
#include "engine/documents/DocumentJson.h"

#include <algorithm>
#include <bit>
#include <fmt/format.h>
#include <ranges>

namespace lantern {

namespace {

constexpr size_t MaxDocuments = 16;     // named in one statement
constexpr size_t MaxWholeDocuments = 4; // the same where all fields are read, since the whole answer is held in memory
constexpr int64_t RowOverhead = 40;     // bytes that a database adds to each field

int64_t CountRow(std::string_view name, std::string_view value)
{
    return RowOverhead + static_cast<int64_t>(name.size() + value.size());
}

// Selects these documents. If they share a collection or a name, as a player's documents do, one index scan finds all.
// The last one is repeated, as in SqlStatement::AddList.
SqlStatement& AddDocuments(SqlStatement& statement, std::span<const DocumentReference> documents)
{
    const DocumentReference& first = documents.front();
    const auto areEqual = [&](auto member) {
        return std::ranges::count(documents, first.*member, member) == std::ssize(documents);
    };
    if (areEqual(&DocumentReference::collection))
        return statement.Add("collection = ?", first.collection)
            .AddList(" AND document.name IN ", documents | std::views::transform(&DocumentReference::id));
    if (areEqual(&DocumentReference::id))
        return statement.Add("document.name = ?", first.id)
            .AddList(" AND collection IN ", documents | std::views::transform(&DocumentReference::collection));
    for (size_t i = 0; i < std::bit_ceil(documents.size()); ++i) {
        const DocumentReference& document = documents[std::min(i, documents.size() - 1)];
        statement.Add(i == 0 ? "((collection = ? AND document.name = ?)" : " OR (collection = ? AND document.name = ?)",
                      document.collection, document.id);
    }
    return statement.Add(")");
}

void ReadField(StoredDocument& stored, std::string_view name, std::string_view value)
{
    stored.bytes.emplace(name, CountRow(name, value));
    try {
        stored.snapshot.data.Set(name, ReadValue(value));
    } catch (const ValueUnreadable& error) {
        LogProblem(
            fmt::format("{}/{} has an unreadable field: {}", stored.collection, stored.snapshot.id, error.what()));
        stored.snapshot.isWhole = false;
        stored.unreadable.emplace_back(name);
    }
}

} // namespace

void DocumentRows::SetReadLimit(size_t bytes)
{
    m_bytesRead = 0;
    m_readLimit = bytes;
}

void DocumentRows::CountRead(size_t bytes)
{
    m_bytesRead += bytes;
    if (m_bytesRead > m_readLimit)
        throw AccessDenied("too much data in one request");
}

// In one statement. A document without fields still has a row.
std::vector<StoredDocument> DocumentRows::Read(const SqlStatement& condition, const std::vector<std::string>& fields)
{
    SqlStatement read("SELECT document.id, version, collection, document.name, field.name, value"
                      " FROM document LEFT JOIN field ON field.document = document.id");
    if (!fields.empty())
        read.AddList(" AND field.name IN ", fields);
    read.sql += " WHERE " + condition.sql + " ORDER BY document.id, field.name";
    read.values.insert(read.values.end(), condition.values.begin(), condition.values.end());

    std::vector<StoredDocument> found;
    for (SqlRows rows = m_sql.Select(read); rows.Next();) {
        const DocumentVersion version{rows.GetInteger(0), rows.GetInteger(1)};
        if (found.empty() || found.back().version != version)
            found.push_back({version, std::string(rows.GetText(2)), {std::string(rows.GetText(3)), true, {}}});
        const std::string_view value = rows.GetText(5);
        CountRead(value.size());
        if (!value.empty())
            ReadField(found.back(), rows.GetText(4), value);
    }
    return found;
}

std::vector<StoredDocument> DocumentRows::Read(const std::vector<DocumentReference>& documents,
                                               const std::vector<std::string>& fields)
{
    std::vector<StoredDocument> found;
    for (const std::span chunk : Split(documents, fields.empty() ? MaxWholeDocuments : MaxDocuments)) {
        SqlStatement condition("");
        std::ranges::move(Read(AddDocuments(condition, chunk), fields), std::back_inserter(found));
    }
    return found;
}

std::vector<std::pair<DocumentReference, DocumentVersion>>
DocumentRows::ReadVersions(const std::vector<DocumentReference>& documents)
{
    std::vector<std::pair<DocumentReference, DocumentVersion>> versions;
    for (const std::span chunk : Split(documents, MaxDocuments)) {
        SqlStatement read("SELECT collection, name, id, version FROM document WHERE ");
        for (SqlRows rows = m_sql.Select(AddDocuments(read, chunk)); rows.Next();)
            versions.push_back({{std::string(rows.GetText(0)), std::string(rows.GetText(1))},
                                {rows.GetInteger(2), rows.GetInteger(3)}});
    }
    return versions;
}

int64_t DocumentRows::Measure(int64_t document)
{
    SqlRows rows = m_sql.Select("SELECT count(*), sum(octet_length(name) + octet_length(value)) FROM field"
                                " WHERE document = ?",
                                document);
    rows.Next();
    return rows.GetInteger(0) * RowOverhead + rows.GetInteger(1);
}

int64_t DocumentRows::Measure(const std::vector<DocumentReference>& documents)
{
    SqlStatement measure("WITH wanted(collection, name) AS (VALUES ");
    for (const char* separator = ""; const DocumentReference& document : documents)
        measure.Add(std::exchange(separator, ", ")).Add("(?, ?)", document.collection, document.id);
    measure.Add(") SELECT count(*), sum(octet_length(field.name) + octet_length(value)) FROM wanted"
                " JOIN document ON document.collection = wanted.collection AND document.name = wanted.name"
                " JOIN field ON field.document = document.id");
    SqlRows rows = m_sql.Select(measure);
    rows.Next();
    return rows.GetInteger(0) * RowOverhead + rows.GetInteger(1);
}

DocumentVersion DocumentRows::Create(const DocumentReference& document)
{
    SqlRows rows = m_sql.Select("INSERT INTO document(collection, name) VALUES (?, ?) RETURNING id",
                                document.collection, document.id);
    rows.Next();
    return {rows.GetInteger(0), 1};
}

void DocumentRows::Remove(int64_t document)
{
    m_sql.Run("DELETE FROM field WHERE document = ?", document);
    m_sql.Run("DELETE FROM document WHERE id = ?", document);
}

void DocumentRows::IncrementVersion(int64_t document)
{
    m_sql.Run("UPDATE document SET version = version + 1 WHERE id = ?", document);
}

int64_t DocumentRows::WriteField(StoredDocument& stored, const std::string& name, const Value* value)
{
    int64_t& bytes = stored.bytes[name];
    const int64_t before = bytes;
    if (value) {
        const std::string text = WriteValue(*value);
        bytes = CountRow(name, text);
        m_sql.Run("INSERT INTO field(document, name, value) VALUES (?, ?, ?)"
                  " ON CONFLICT (document, name) DO UPDATE SET value = excluded.value",
                  stored.version.document, name, text);
    } else {
        bytes = 0;
        m_sql.Run("DELETE FROM field WHERE document = ? AND name = ?", stored.version.document, name);
    }
    return bytes - before;
}

void DocumentRows::DeleteAllButLast(int64_t document, size_t fields)
{
    m_sql.Run("DELETE FROM field WHERE document = ?1 AND name <= (SELECT name FROM field WHERE document = ?1"
              " ORDER BY name DESC LIMIT 1 OFFSET ?2)",
              document, fields);
}

void DocumentRows::DeleteOrphans(int64_t document)
{
    m_sql.Run("DELETE FROM field WHERE document = ?1 AND NOT EXISTS (SELECT 1 FROM document WHERE id = ?1)", document);
}

} // namespace lantern
