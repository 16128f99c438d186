#include "engine/documents/DocumentDatabase.h"

#include "engine/documents/DocumentText.h"

#include <algorithm>
#include <limits>

namespace lantern {

namespace {

constexpr int64_t SchemaVersion = 1;

// `lookup` holds the indexed fields of all documents, by value.
constexpr const char* Schema = R"(
    CREATE TABLE document(
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        collection TEXT NOT NULL,
        name TEXT NOT NULL,
        version INTEGER NOT NULL DEFAULT 1,
        UNIQUE (collection, name));
    CREATE TABLE field(
        document INTEGER NOT NULL,
        name TEXT NOT NULL,
        value TEXT NOT NULL,
        PRIMARY KEY (document, name));
    CREATE TABLE lookup(
        document INTEGER NOT NULL,
        path TEXT NOT NULL,
        collection TEXT NOT NULL,
        value NOT NULL,
        PRIMARY KEY (document, path)) WITHOUT ROWID;
    CREATE INDEX lookup_value ON lookup(collection, path, value);
)";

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

} // namespace

DocumentDatabase::DocumentDatabase(const std::filesystem::path& file, const DocumentWorld& world)
    : m_sqlite(file),
      m_indexes(world.indexes),
      m_random(world.seed)
{
    const auto getSchemaVersion = [this] {
        SqliteRows rows = m_sqlite.Select("PRAGMA user_version");
        return rows.Next() ? rows.GetInteger(0) : 0;
    };
    const auto create = [&](DocumentTransaction& documents) {
        if (getSchemaVersion() != 0)
            return; // another game was faster
        m_sqlite.RunScript(Schema);
        m_sqlite.RunScript("PRAGMA user_version = " + std::to_string(SchemaVersion));
        if (world.found)
            world.found(documents);
    };
    if (getSchemaVersion() == 0)
        Write(create, Durability::PowerCut);
    if (getSchemaVersion() != SchemaVersion)
        throw StoreError(file.string() + " belongs to another version of the game");
}

void DocumentDatabase::Read(const std::function<void(DocumentReader&)>& work)
{
    m_sqlite.Read([&] { work(*this); });
}

void DocumentDatabase::Write(const std::function<void(DocumentTransaction&)>& work, Durability durability)
{
    m_changes.clear();
    m_changePlaces.clear();
    m_sqlite.Write([&] { work(*this); }, durability);
}

DocumentDatabase::Version DocumentDatabase::GetVersion(const DocumentReference& document)
{
    SqliteRows rows = m_sqlite.Select("SELECT id, version FROM document WHERE collection = ? AND name = ?",
                                      document.collection, document.id);
    return rows.Next() ? Version{rows.GetInteger(0), rows.GetInteger(1)} : Version{};
}

int64_t DocumentDatabase::GetForeignChangeCount()
{
    SqliteRows rows = m_sqlite.Select("PRAGMA data_version");
    return rows.Next() ? rows.GetInteger(0) : 0;
}

DocumentSnapshot DocumentDatabase::Get(const DocumentReference& document, const std::vector<std::string>& fields)
{
    const int64_t id = GetVersion(document).document;
    return {document.id, id != 0, id ? ReadFields(id, fields) : Document()};
}

Document DocumentDatabase::ReadFields(int64_t id, const std::vector<std::string>& names)
{
    Document document;
    if (names.empty()) {
        SqliteRows rows = m_sqlite.Select("SELECT name, value FROM field WHERE document = ? ORDER BY name", id);
        while (rows.Next())
            document.Set(rows.GetText(0), ReadValue(rows.GetText(1)));
    }
    for (const std::string& name : names) {
        SqliteRows rows = m_sqlite.Select("SELECT value FROM field WHERE document = ? AND name = ?", id, name);
        if (rows.Next())
            document.Set(name, ReadValue(rows.GetText(0)));
    }
    return document;
}

std::vector<DocumentSnapshot> DocumentDatabase::Query(const DocumentQuery& query)
{
    std::vector<DocumentSnapshot> found;
    for (const int64_t id : FindIds(query)) {
        SqliteRows rows = m_sqlite.Select("SELECT name FROM document WHERE id = ?", id);
        if (rows.Next())
            found.push_back({std::string(rows.GetText(0)), true, ReadFields(id, query.fields)});
    }
    return found;
}

std::vector<int64_t> DocumentDatabase::FindIds(const DocumentQuery& query)
{
    for (const std::string& path : {query.path, query.highestBy.empty() ? query.path : query.highestBy})
        if (std::none_of(m_indexes.begin(), m_indexes.end(), [&](const DocumentIndex& index) {
                return Matches(index.collection, query.collection) && Matches(index.path, path);
            }))
            throw StoreError("no index of " + path + " in " + query.collection);

    std::vector<int64_t> ids;
    const auto collect = [&](SqliteRows rows) {
        while (rows.Next())
            ids.push_back(rows.GetInteger(0));
    };
    if (query.equals) {
        collect(m_sqlite.Select("SELECT document FROM lookup WHERE collection = ? AND path = ? AND value = ?",
                                query.collection, query.path, *query.equals));
    } else {
        constexpr double Infinity = std::numeric_limits<double>::infinity(); // texts come after every number
        collect(m_sqlite.Select(
            "SELECT found.document FROM lookup found JOIN lookup place ON place.document = found.document"
            " WHERE found.collection = ? AND found.path = ? AND place.path = ?"
            " AND found.value >= ? AND found.value > ? AND found.value < ? ORDER BY place.value DESC",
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
    int64_t id = GetVersion(document).document;
    const bool existed = id != 0;
    if (!existed) {
        if (!HasContent(fields))
            return;
        SqliteRows rows = m_sqlite.Select("INSERT INTO document(collection, name) VALUES (?, ?) RETURNING id",
                                          document.collection, document.id);
        rows.Next();
        id = rows.GetInteger(0);
        NoteChange(document, existed, true);
    }
    bool changed = false;
    for (const auto& [name, value] : fields) {
        Document before = existed ? ReadFields(id, {name}) : Document();
        Document after = before;
        if (!MergeField(after, name, value))
            continue;
        WriteField(id, document, name, std::move(before), std::move(after));
        changed = true;
    }
    if (changed && existed)
        m_sqlite.Run("UPDATE document SET version = version + 1 WHERE id = ?", id);
}

void DocumentDatabase::Remove(const DocumentReference& document)
{
    const int64_t id = GetVersion(document).document;
    if (!id)
        return;
    for (const auto& [name, value] : ReadFields(id, {}))
        WriteField(id, document, name, Document{{name, value}}, {});
    m_sqlite.Run("DELETE FROM document WHERE id = ?", id);
    NoteChange(document, true, false);
}

// `before` and `after` hold this one field, or nothing when it isn't there.
void DocumentDatabase::WriteField(int64_t id, const DocumentReference& document, const std::string& name,
                                  Document before, Document after)
{
    if (const Value* value = after.Find(name))
        m_sqlite.Run("INSERT INTO field(document, name, value) VALUES (?, ?, ?)"
                     " ON CONFLICT DO UPDATE SET value = excluded.value",
                     id, name, WriteValue(*value));
    else
        m_sqlite.Run("DELETE FROM field WHERE document = ? AND name = ?", id, name);

    for (const DocumentIndex& index : m_indexes) {
        const size_t inside = std::min(index.path.find('.'), index.path.size());
        if (!Matches(index.collection, document.collection) || !Matches(index.path.substr(0, inside), name))
            continue;
        const std::string path = name + index.path.substr(inside);
        const Value* old = FindIndexed(before, path);
        const Value* now = FindIndexed(after, path);
        if (now && (!old || *now != *old))
            m_sqlite.Run("INSERT OR REPLACE INTO lookup(document, path, collection, value) VALUES (?, ?, ?, ?)", id,
                         path, document.collection, *now);
        else if (old && !now)
            m_sqlite.Run("DELETE FROM lookup WHERE document = ? AND path = ?", id, path);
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
