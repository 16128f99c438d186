#include "engine/documents/DocumentDatabase.h"

#include "engine/documents/DocumentText.h"
#include "engine/documents/WorldTables.h"

#include <algorithm>
#include <fmt/format.h>
#include <limits>

namespace lantern {

namespace {

// The pattern may hold one star.
bool Matches(std::string_view pattern, std::string_view text)
{
    const size_t star = pattern.find('*');
    if (star == std::string_view::npos)
        return pattern == text;
    return text.size() + 1 >= pattern.size() && text.starts_with(pattern.substr(0, star)) &&
           text.ends_with(pattern.substr(star + 1));
}

// What a lookup holds for a field: a number or a text at the inner end of the path.
const Value* FindIndexed(const Document& fields, const std::string& path)
{
    const Value* value = fields.FindPath(path);
    return value && (value->AsNumber() || value->As<std::string>()) ? value : nullptr;
}

constexpr std::string_view WriteNumber =
    "INSERT INTO lookup(document, path, collection, number) VALUES (?, ?, ?, ?)"
    " ON CONFLICT (document, path) DO UPDATE SET number = excluded.number, word = NULL";
constexpr std::string_view WriteWord =
    "INSERT INTO lookup(document, path, collection, word) VALUES (?, ?, ?, ?)"
    " ON CONFLICT (document, path) DO UPDATE SET word = excluded.word, number = NULL";

// "(?, ?, ?)"
std::string ListPlaces(size_t count)
{
    std::string places = "(";
    for (size_t place = 0; place < count; ++place)
        places += place == 0 ? "?" : ", ?";
    return places + ")";
}

} // namespace

DocumentDatabase::DocumentDatabase(const std::filesystem::path& place, const DocumentWorld& world)
    : m_sql(OpenSql(place)),
      m_indexes(world.indexes),
      m_random(world.seed)
{
    PrepareWorldTables(*m_sql, [&] {
        if (world.found)
            world.found(*this);
    });
}

void DocumentDatabase::Read(const std::function<void(DocumentReader&)>& work)
{
    m_sql->Read([&] { work(*this); });
}

void DocumentDatabase::Write(const std::function<void(DocumentTransaction&)>& work, Durability durability)
{
    const auto attempt = [&] {
        m_changes.clear();
        m_changePlaces.clear();
        work(*this);
    };
    m_sql->Write(attempt, durability);
}

DocumentVersion DocumentDatabase::GetVersion(const DocumentReference& document)
{
    SqlRows rows = m_sql->Select("SELECT id, version FROM document WHERE collection = ? AND name = ?",
                                 document.collection, document.id);
    return rows.Next() ? DocumentVersion{rows.GetInteger(0), rows.GetInteger(1)} : DocumentVersion{};
}

// The documents that meet the condition, in one statement. One without fields still has a row.
std::vector<DocumentDatabase::Stored> DocumentDatabase::ReadAll(std::string_view condition,
                                                                std::vector<SqlValue> values,
                                                                const std::vector<std::string>& fields)
{
    std::string sql = "SELECT document.id, version, document.name, field.name, value"
                      " FROM document LEFT JOIN field ON field.document = document.id";
    if (!fields.empty()) {
        sql += " AND field.name IN " + ListPlaces(fields.size());
        values.insert(values.begin(), fields.begin(), fields.end());
    }
    sql += fmt::format(" WHERE {} ORDER BY document.id, field.name", condition);
    std::vector<Stored> found;
    for (SqlRows rows = m_sql->Select(sql, values); rows.Next();) {
        const DocumentVersion version{rows.GetInteger(0), rows.GetInteger(1)};
        if (found.empty() || found.back().version != version)
            found.push_back({version, {std::string(rows.GetText(2)), true, {}}});
        if (const std::string_view value = rows.GetText(4); !value.empty())
            found.back().snapshot.data.Set(rows.GetText(3), ReadValue(value));
    }
    return found;
}

DocumentDatabase::Stored DocumentDatabase::ReadOne(const DocumentReference& document,
                                                   const std::vector<std::string>& fields)
{
    std::vector<Stored> found =
        ReadAll("collection = ? AND document.name = ?", {BindText(document.collection), BindText(document.id)}, fields);
    return found.empty() ? Stored{{}, {document.id, false, {}}} : std::move(found.front());
}

DocumentSnapshot DocumentDatabase::Get(const DocumentReference& document, const std::vector<std::string>& fields)
{
    return ReadOne(document, fields).snapshot;
}

std::vector<DocumentSnapshot> DocumentDatabase::Query(const DocumentQuery& query)
{
    const std::vector<int64_t> ids = FindIds(query);
    if (ids.empty())
        return {};
    std::vector<Stored> found =
        ReadAll("document.id IN " + ListPlaces(ids.size()), {ids.begin(), ids.end()}, query.fields);
    std::vector<DocumentSnapshot> ordered;
    for (const int64_t id : ids) {
        const auto place =
            std::ranges::lower_bound(found, id, {}, [](const Stored& one) { return one.version.document; });
        if (place != found.end() && place->version.document == id)
            ordered.push_back(std::move(place->snapshot));
    }
    return ordered;
}

std::vector<int64_t> DocumentDatabase::FindIds(const DocumentQuery& query)
{
    for (const std::string& path : {query.path, query.highestBy.empty() ? query.path : query.highestBy})
        if (std::none_of(m_indexes.begin(), m_indexes.end(), [&](const DocumentIndex& index) {
                return Matches(index.collection, query.collection) && Matches(index.path, path);
            }))
            throw StoreError("no index of " + path + " in " + query.collection);

    std::vector<int64_t> ids;
    const auto collect = [&](SqlRows rows) {
        while (rows.Next())
            ids.push_back(rows.GetInteger(0));
    };
    if (query.equals) {
        collect(m_sql->Select("SELECT document FROM lookup WHERE collection = ? AND path = ? AND word = ?",
                              query.collection, query.path, *query.equals));
    } else {
        constexpr double Infinity = std::numeric_limits<double>::infinity();
        collect(m_sql->Select(
            "SELECT found.document FROM lookup found JOIN lookup place ON place.document = found.document"
            " WHERE found.collection = ? AND found.path = ? AND place.path = ?"
            " AND found.number >= ? AND found.number > ? AND found.number < ? AND place.number IS NOT NULL"
            " ORDER BY place.number DESC",
            query.collection, query.path, query.highestBy.empty() ? query.path : query.highestBy,
            query.atLeast.value_or(-Infinity), query.above.value_or(-Infinity), query.below.value_or(Infinity)));
    }
    if (query.limit && ids.size() > *query.limit) {
        if (query.highestBy.empty())
            std::shuffle(ids.begin(), ids.end(), m_random);
        ids.resize(*query.limit);
    }
    return ids;
}

void DocumentDatabase::Merge(const DocumentReference& document, const Document& fields)
{
    std::vector<std::string> names;
    for (const auto& [name, value] : fields)
        names.push_back(name);
    Stored stored = ReadOne(document, names);
    int64_t id = stored.version.document;
    const bool existed = id != 0;
    if (!existed) {
        if (!HasContent(fields))
            return;
        SqlRows rows = m_sql->Select("INSERT INTO document(collection, name) VALUES (?, ?) RETURNING id",
                                     document.collection, document.id);
        rows.Next();
        id = rows.GetInteger(0);
        NoteChange(document, existed, true);
    }
    bool changed = false;
    for (const auto& [name, value] : fields) {
        Document before;
        if (Value* old = stored.snapshot.data.Find(name))
            before.Set(name, std::move(*old));
        Document after = before;
        if (!MergeField(after, name, value))
            continue;
        WriteField(id, document, name, std::move(before), std::move(after));
        changed = true;
    }
    if (changed && existed)
        m_sql->Run("UPDATE document SET version = version + 1 WHERE id = ?", id);
}

void DocumentDatabase::Remove(const DocumentReference& document)
{
    const Stored stored = ReadOne(document, {});
    if (!stored.snapshot.exists)
        return;
    const int64_t id = stored.version.document;
    for (const auto& [name, value] : stored.snapshot.data)
        WriteField(id, document, name, Document{{name, value}}, {});
    m_sql->Run("DELETE FROM document WHERE id = ?", id);
    NoteChange(document, true, false);
}

// `before` and `after` hold this one field, or nothing when it isn't there.
void DocumentDatabase::WriteField(int64_t id, const DocumentReference& document, const std::string& name,
                                  Document before, Document after)
{
    if (const Value* value = after.Find(name))
        m_sql->Run("INSERT INTO field(document, name, value) VALUES (?, ?, ?)"
                   " ON CONFLICT (document, name) DO UPDATE SET value = excluded.value",
                   id, name, WriteValue(*value));
    else
        m_sql->Run("DELETE FROM field WHERE document = ? AND name = ?", id, name);

    for (const DocumentIndex& index : m_indexes) {
        const size_t inside = std::min(index.path.find('.'), index.path.size());
        if (!Matches(index.collection, document.collection) || !Matches(index.path.substr(0, inside), name))
            continue;
        const std::string path = name + index.path.substr(inside);
        const Value* old = FindIndexed(before, path);
        const Value* now = FindIndexed(after, path);
        if (now && (!old || *now != *old))
            m_sql->Run(now->AsNumber() ? WriteNumber : WriteWord, id, path, document.collection, *now);
        else if (old && !now)
            m_sql->Run("DELETE FROM lookup WHERE document = ? AND path = ?", id, path);
    }

    DocumentChange& change = NoteChange(document, true, true);
    if (Value* value = before.Find(name); value && !change.before.Has(name) && !change.after.Has(name))
        change.before.Set(name, std::move(*value));
    change.after.Erase(name);
    if (Value* value = after.Find(name))
        change.after.Set(name, std::move(*value));
}

// The one note on this document in this transaction.
DocumentChange& DocumentDatabase::NoteChange(const DocumentReference& document, bool existed, bool exists)
{
    const auto [place, isNew] = m_changePlaces.try_emplace(document.collection + '\0' + document.id, m_changes.size());
    if (isNew)
        m_changes.push_back({document, existed, exists, {}, {}});
    DocumentChange& change = m_changes[place->second];
    change.exists = exists;
    return change;
}

} // namespace lantern
