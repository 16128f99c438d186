#include "engine/documents/DocumentDatabase.h"

#include "engine/device/Log.h"
#include "engine/documents/AccountTables.h"
#include "engine/documents/DocumentText.h"
#include "engine/documents/WorldTables.h"
#include "engine/documents/WriteTurn.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <fmt/format.h>
#include <ranges>
#include <span>
#include <utility>

namespace lantern {

namespace {

constexpr size_t MostValues = 512;       // in one list of a statement
constexpr size_t MostDocuments = 16;     // that are named in one
constexpr size_t MostWholeDocuments = 4; // the same, where all fields are read: some databases answer all at once
constexpr int64_t RowBytes = 40;         // that a database adds to each field

// The pattern may hold one star.
bool Matches(std::string_view pattern, std::string_view text)
{
    const size_t star = pattern.find('*');
    if (star == std::string_view::npos)
        return pattern == text;
    return text.size() + 1 >= pattern.size() && text.starts_with(pattern.substr(0, star)) &&
           text.ends_with(pattern.substr(star + 1));
}

bool Matches(const DocumentReference& pattern, const DocumentReference& document)
{
    return Matches(pattern.collection, document.collection) && Matches(pattern.id, document.id);
}

// What a lookup holds for a field: a number or a text at the inner end of the path.
const Value* FindIndexed(const Document& fields, const std::string& path)
{
    const Value* value = fields.FindPath(path);
    return value && (value->AsNumber() || value->As<std::string>()) ? value : nullptr;
}

// As it is read again: letters that are broken have been replaced.
Value MakeStored(const Value& value)
{
    return ReadValue(WriteValue(value));
}

constexpr std::string_view IndexNumber =
    "INSERT INTO lookup(document, path, collection, number) VALUES (?, ?, ?, ?)"
    " ON CONFLICT (document, path) DO UPDATE SET number = excluded.number, word = NULL";
constexpr std::string_view IndexWord =
    "INSERT INTO lookup(document, path, collection, word) VALUES (?, ?, ?, ?)"
    " ON CONFLICT (document, path) DO UPDATE SET word = excluded.word, number = NULL";

// The numbers of one field that a query asks for, as "found".
SqlStatement FindNumbers(std::string_view text, const DocumentQuery& query)
{
    SqlStatement find(text);
    find.Add(" WHERE found.collection = ? AND found.path = ? AND found.number IS NOT NULL", query.collection,
             query.path);
    if (query.above)
        find.Add(" AND found.number > ?", *query.above);
    if (query.atLeast)
        find.Add(" AND found.number >= ?", *query.atLeast);
    if (query.below)
        find.Add(" AND found.number < ?", *query.below);
    return find;
}

// Whoever stored too much must not keep others from what they look for.
SqlStatement& PassOverLarge(SqlStatement& find, const DocumentQuery& query, std::string_view document)
{
    if (query.mostBytes)
        find.Add(" AND (SELECT sum(octet_length(part.value)) FROM field part WHERE part.document = ")
            .Add(document)
            .Add(") <= ?", *query.mostBytes);
    return find;
}

// The highest ones first, by the same field or by another.
SqlStatement FindHighest(const DocumentQuery& query)
{
    const bool isSame = query.highestBy == query.path;
    SqlStatement find = FindNumbers(isSame ? "SELECT found.document FROM lookup found"
                                           : "SELECT found.document FROM lookup place CROSS JOIN lookup found",
                                    query);
    if (!isSame)
        find.Add(" AND place.collection = ? AND place.path = ? AND place.number IS NOT NULL"
                 " AND place.document = found.document",
                 query.collection, query.highestBy);
    PassOverLarge(find, query, "found.document");
    find.Add(isSame ? " ORDER BY found.number DESC, found.document DESC"
                    : " ORDER BY place.number DESC, place.document DESC");
    if (query.limit)
        find.Add(" LIMIT ?", *query.limit);
    return find;
}

int64_t CountRow(std::string_view name, std::string_view value)
{
    return RowBytes + static_cast<int64_t>(name.size() + value.size());
}

std::string GetKey(const DocumentReference& document)
{
    return document.collection + '\0' + document.id;
}

// Those that are named. Where they share a collection or a name, as a player's documents do, one search finds all. The
// last one fills up the list, as in SqlStatement::AddList.
SqlStatement& AddDocuments(SqlStatement& statement, std::span<const DocumentReference> documents)
{
    const DocumentReference& first = documents.front();
    const auto share = [&](auto part) {
        return std::ranges::count(documents, first.*part, part) == std::ssize(documents);
    };
    if (share(&DocumentReference::collection))
        return statement.Add("collection = ?", first.collection)
            .AddList(" AND document.name IN ", documents | std::views::transform(&DocumentReference::id));
    if (share(&DocumentReference::id))
        return statement.Add("document.name = ?", first.id)
            .AddList(" AND collection IN ", documents | std::views::transform(&DocumentReference::collection));
    for (size_t place = 0; place < std::bit_ceil(documents.size()); ++place) {
        const DocumentReference& document = documents[std::min(place, documents.size() - 1)];
        statement.Add(place == 0 ? "((collection = ? AND document.name = ?)"
                                 : " OR (collection = ? AND document.name = ?)",
                      document.collection, document.id);
    }
    return statement.Add(")");
}

template <class Part>
std::vector<std::span<const Part>> Split(const std::vector<Part>& list, size_t most)
{
    std::vector<std::span<const Part>> parts;
    for (size_t begin = 0; begin < list.size(); begin += most)
        parts.push_back(std::span(list).subspan(begin, std::min(most, list.size() - begin)));
    return parts;
}

std::vector<int64_t> ReadIds(SqlRows rows)
{
    std::vector<int64_t> ids;
    while (rows.Next())
        ids.push_back(rows.GetInteger(0));
    return ids;
}

} // namespace

DocumentDatabase::DocumentDatabase(const std::filesystem::path& place, const DocumentWorld& world)
    : m_sql(OpenSql(place)),
      m_indexes(world.indexes),
      m_tails(world.tails),
      m_watched(world.watched),
      m_marks(world.marks),
      m_memory(world.memory),
      m_random(world.seed)
{
    PrepareWorldTables(*m_sql, [&] {
        if (world.found)
            world.found(*this);
        WriteFields();
    });
}

void DocumentDatabase::Read(const std::function<void(DocumentReader&)>& work, size_t mostRead)
{
    m_known.clear();
    m_sql->Read([&] {
        BeginAnew(mostRead);
        work(*this);
    });
}

void DocumentDatabase::Write(const std::function<void(DocumentTransaction&)>& work, Durability durability,
                             const ExpectedWrite& expected)
{
    m_known.clear();
    if (m_sql->WritersTakeTurns() && !expected.written.empty()) // what is read before one's turn keeps nobody waiting
        m_sql->Read([&] {
            BeginAnew(expected.mostRead);
            ReadAhead(expected);
            for (const DocumentReference& document : expected.written)
                if (const DocumentVersion version = GetVersion(document); version.document != 0 && !FindSize(version))
                    m_memory->sizes.Keep(version.document, {version.change, MeasureSize(version.document)});
        });
    bool isRepeated = false;
    std::optional<WriteTurn> turn;
    const auto isTail = [this](const DocumentReference& document) { return FindTail(document) != nullptr; };
    const bool isTalk = !expected.written.empty() && std::ranges::all_of(expected.written, isTail);
    const auto attempt = [&] {
        if (std::exchange(isRepeated, true)) {
            m_known.clear();
            if (!turn)
                turn.emplace(m_changes); // others want the same documents
        }
        BeginAnew(expected.mostRead);
        ForgetOutdated();
        work(*this);
        WriteFields();
        RaiseVersions(isTalk);
        AnnounceChanges();
        if (durability == Durability::ProcessEnd && std::ranges::all_of(m_changes, isTail, &DocumentChange::document))
            m_sql->Hurry(); // talk may be lost, and a channel can't wait for the disk after each word
    };
    if (isTalk) // lines don't depend on each other
        return m_sql->WriteKeyed(attempt, durability);
    m_sql->Write(attempt, durability);
    RememberSizes();
}

void DocumentDatabase::BeginAnew(size_t mostRead)
{
    m_changes.clear();
    m_changePlaces.clear();
    m_versions.clear();
    m_unwritten.clear();
    m_sizes.clear();
    m_raised.clear();
    m_read = 0;
    m_mostRead = mostRead;
}

void DocumentDatabase::CountRead(size_t bytes)
{
    m_read += bytes;
    if (m_read > m_mostRead)
        throw AccessDenied("nobody reads so much at once");
}

// Last of all, since whoever wants to write to the same document waits from here on.
void DocumentDatabase::RaiseVersions(bool isTalk)
{
    for (const int64_t id : m_raised) {
        m_sql->Run("UPDATE document SET version = version + 1 WHERE id = ?", id);
        if (isTalk) // what was said while somebody closed the channel goes with it
            m_sql->Run("DELETE FROM field WHERE document = ?1 AND NOT EXISTS (SELECT 1 FROM document WHERE id = ?1)",
                       id);
    }
}

const std::vector<DocumentChange>& DocumentDatabase::MeasureChanges()
{
    WriteFields();
    for (DocumentChange& change : m_changes) {
        const int64_t id = GetVersion(change.document).document;
        if (!m_sizes.contains(id))
            m_sizes[id] = MeasureSize(id);
        change.bytes = static_cast<size_t>(m_sizes[id]);
    }
    return m_changes;
}

int64_t DocumentDatabase::MeasureSize(int64_t id)
{
    SqlRows rows = m_sql->Select("SELECT count(*), sum(octet_length(name) + octet_length(value)) FROM field"
                                 " WHERE document = ?",
                                 id);
    rows.Next();
    return rows.GetInteger(0) * RowBytes + rows.GetInteger(1);
}

// Most documents were last written by this process, which needn't read all of them again.
std::optional<int64_t> DocumentDatabase::FindSize(const DocumentVersion& version)
{
    const auto known = m_memory->sizes.Find(version.document);
    return known && known->change == version.change ? std::optional(known->bytes) : std::nullopt;
}

void DocumentDatabase::Grow(int64_t id, int64_t bytes)
{
    if (const auto size = m_sizes.find(id); size != m_sizes.end())
        size->second += bytes;
}

void DocumentDatabase::RememberSizes()
{
    for (const DocumentChange& change : m_changes) {
        const DocumentVersion version = m_versions[GetKey(change.document)];
        if (const auto size = m_sizes.find(version.document); size != m_sizes.end())
            m_memory->sizes.Keep(version.document, {version.change, size->second});
    }
}

void DocumentDatabase::NoteVersion(const DocumentReference& document, DocumentVersion version)
{
    version.change += m_raised.contains(version.document);
    m_versions[GetKey(document)] = version;
}

std::vector<DocumentVersion> DocumentDatabase::GetVersions(const std::vector<DocumentReference>& documents)
{
    std::vector<DocumentReference> unknown;
    for (const DocumentReference& document : documents)
        if (m_versions.try_emplace(GetKey(document)).second)
            unknown.push_back(document);
    for (const std::span part : Split(unknown, MostDocuments)) {
        SqlStatement read("SELECT collection, name, id, version FROM document WHERE ");
        for (SqlRows rows = m_sql->Select(AddDocuments(read, part)); rows.Next();)
            NoteVersion({std::string(rows.GetText(0)), std::string(rows.GetText(1))},
                        {rows.GetInteger(2), rows.GetInteger(3)});
    }
    std::vector<DocumentVersion> versions;
    for (const DocumentReference& document : documents)
        versions.push_back(m_versions[GetKey(document)]);
    return versions;
}

std::optional<std::vector<DocumentReference>> DocumentDatabase::TakeChanges()
{
    const std::optional<std::vector<std::string>> news = m_sql->TakeNews();
    if (!news)
        return std::nullopt;
    std::vector<DocumentReference> documents;
    for (const std::string& name : *news) {
        const size_t end = name.find('\n');
        if (end == std::string::npos) // too long to be told
            return std::nullopt;
        documents.push_back({name.substr(0, end), name.substr(end + 1)});
    }
    return documents;
}

bool DocumentDatabase::IsWatched(const DocumentReference& document) const
{
    return std::ranges::any_of(m_watched, [&](const auto& watched) { return Matches(watched, document); });
}

void DocumentDatabase::AnnounceChanges()
{
    constexpr size_t longest = 7000; // a database can't tell more at once
    m_hasNews = false;
    for (const DocumentChange& change : m_changes)
        if (IsWatched(change.document)) {
            const std::string name = change.document.collection + '\n' + change.document.id;
            m_sql->Announce(name.size() > longest ? "" : name);
            m_hasNews = true;
        }
}

void DocumentDatabase::ReadField(Stored& stored, std::string_view name, std::string_view value)
{
    stored.bytes.emplace(name, CountRow(name, value));
    try {
        stored.snapshot.data.Set(name, ReadValue(value));
    } catch (const ValueUnreadable& error) {
        LogProblem(fmt::format("{}/{} lacks a part: {}", stored.collection, stored.snapshot.id, error.what()));
        stored.snapshot.isWhole = false;
        stored.unreadable.emplace_back(name);
    }
}

// The documents that meet the condition, in one statement. One without fields still has a row.
std::vector<DocumentDatabase::Stored> DocumentDatabase::ReadAll(const SqlStatement& condition,
                                                                const std::vector<std::string>& fields)
{
    WriteFields();
    SqlStatement read("SELECT document.id, version, collection, document.name, field.name, value"
                      " FROM document LEFT JOIN field ON field.document = document.id");
    if (!fields.empty())
        read.AddList(" AND field.name IN ", fields);
    read.sql += " WHERE " + condition.sql + " ORDER BY document.id, field.name";
    read.values.insert(read.values.end(), condition.values.begin(), condition.values.end());

    std::vector<Stored> found;
    for (SqlRows rows = m_sql->Select(read); rows.Next();) {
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

DocumentDatabase::Stored DocumentDatabase::ReadOne(const DocumentReference& document,
                                                   const std::vector<std::string>& fields)
{
    std::vector<Stored> found =
        ReadAll(SqlStatement("collection = ? AND document.name = ?", document.collection, document.id), fields);
    NoteVersion(document, found.empty() ? DocumentVersion() : found.front().version);
    return found.empty() ? Stored{{}, document.collection, {document.id, false, {}}} : std::move(found.front());
}

// Adds those that aren't among the known ones.
void DocumentDatabase::ReadMissing(ByDocument& known, std::span<const DocumentReference> documents,
                                   const std::vector<std::string>& fields)
{
    std::vector<DocumentReference> missing;
    for (const DocumentReference& document : documents) {
        const std::string key = GetKey(document);
        if (!known.try_emplace(key, Stored{{}, document.collection, {document.id, false, {}}}).second)
            continue;
        m_versions.try_emplace(key); // there is none, unless it is found
        missing.push_back(document);
    }
    for (const std::span part : Split(missing, fields.empty() ? MostWholeDocuments : MostDocuments)) {
        SqlStatement condition("");
        for (Stored& stored : ReadAll(AddDocuments(condition, part), fields)) {
            const DocumentReference document{stored.collection, stored.snapshot.id};
            NoteVersion(document, stored.version);
            stored.fields = fields;
            known[GetKey(document)] = std::move(stored);
        }
    }
}

void DocumentDatabase::ReadAhead(const ExpectedWrite& expected)
{
    std::vector<std::string> fields = expected.fields;
    std::ranges::sort(fields);
    fields.erase(std::ranges::unique(fields).begin(), fields.end());
    if (fields.size() > MostValues)
        fields.clear();
    std::vector<DocumentReference> documents = expected.written;
    if (documents.size() + expected.read.size() <= MostDocuments) // else their versions come by themselves
        documents.insert(documents.end(), expected.read.begin(), expected.read.end());
    ReadMissing(m_known, documents, fields);
}

// What was read before it was this one's turn, and has changed since.
void DocumentDatabase::ForgetOutdated()
{
    std::vector<DocumentReference> documents;
    for (const auto& [key, stored] : m_known)
        documents.push_back({stored.collection, stored.snapshot.id});
    GetVersions(documents);
    std::erase_if(m_known, [&](const auto& known) { return known.second.version != m_versions[known.first]; });
}

bool DocumentDatabase::Stored::Has(const std::vector<std::string>& wanted) const
{
    return fields.empty() || (!wanted.empty() && std::ranges::includes(fields, wanted));
}

// With these fields at least, which come in ascending order; none means all.
DocumentDatabase::Stored& DocumentDatabase::ReadForChange(const DocumentReference& document,
                                                          const std::vector<std::string>& fields)
{
    const std::string key = GetKey(document);
    if (const auto known = m_known.find(key); known != m_known.end() && known->second.Has(fields))
        return known->second;
    Stored stored = ReadOne(document, fields);
    if (stored.snapshot.exists)
        stored.fields = fields;
    stored.isWritten = m_changePlaces.contains(key);
    return m_known.insert_or_assign(key, std::move(stored)).first->second;
}

DocumentSnapshot DocumentDatabase::Get(const DocumentReference& document, const std::vector<std::string>& fields)
{
    return ReadOne(document, fields).snapshot;
}

std::vector<DocumentSnapshot> DocumentDatabase::GetAll(const std::vector<DocumentReference>& documents,
                                                       const std::vector<std::string>& fields)
{
    ByDocument found;
    ReadMissing(found, documents, fields);
    std::vector<DocumentSnapshot> snapshots;
    for (const DocumentReference& document : documents) {
        Stored& stored = found[GetKey(document)];
        if (documents.size() == found.size()) {
            snapshots.push_back(std::move(stored.snapshot));
            continue;
        }
        for (const auto& [name, bytes] : stored.bytes) // who wants one twice takes more room than was read
            CountRead(static_cast<size_t>(bytes));
        snapshots.push_back(stored.snapshot);
    }
    return snapshots;
}

// --- queries ---

std::vector<DocumentSnapshot> DocumentDatabase::Query(const DocumentQuery& query)
{
    WriteFields();
    const Ids ids = FindIds(query);
    std::vector<DocumentSnapshot> documents;
    documents.reserve(ids.size());
    for (const std::span part : Split(ids, MostValues)) {
        SqlStatement condition("");
        condition.AddList("document.id IN ", part);
        std::vector<Stored> found = ReadAll(PassOverLarge(condition, query, "document.id"), query.fields);
        for (const int64_t id : part) {
            const auto getId = [](const Stored& stored) { return stored.version.document; };
            const auto place = std::ranges::lower_bound(found, id, {}, getId);
            if (place != found.end() && getId(*place) == id && place->snapshot.isWhole)
                documents.push_back(std::move(place->snapshot));
        }
    }
    return documents;
}

DocumentDatabase::Ids DocumentDatabase::FindIds(const DocumentQuery& query)
{
    if (query.after) {
        SqlStatement find("SELECT id FROM document WHERE collection = ? AND name > ? ORDER BY name", query.collection,
                          *query.after);
        return ReadIds(m_sql->Select(query.limit ? find.Add(" LIMIT ?", *query.limit) : find));
    }
    for (const std::string& path : {query.path, query.highestBy.empty() ? query.path : query.highestBy})
        if (std::none_of(m_indexes.begin(), m_indexes.end(), [&](const DocumentIndex& index) {
                return Matches(index.collection, query.collection) && Matches(index.path, path);
            }))
            throw AccessDenied("no index of " + path.substr(0, 40) + " in " + query.collection.substr(0, 40));

    if (query.equals)
        return ReadIds(m_sql->Select("SELECT document FROM lookup WHERE collection = ? AND path = ? AND word = ?",
                                     query.collection, query.path, MakeStored(*query.equals)));
    if (!query.highestBy.empty())
        return ReadIds(m_sql->Select(FindHighest(query)));
    if (query.limit)
        return FindAny(query);
    return ReadIds(m_sql->Select(FindNumbers("SELECT found.document FROM lookup found", query)));
}

// As many as the query wants, whichever they are. Of a few, each is as likely as the others.
DocumentDatabase::Ids DocumentDatabase::FindAny(const DocumentQuery& query)
{
    const size_t few = std::max<size_t>(200, *query.limit);
    Ids ids;
    double lowest = 0;
    SqlStatement find = FindNumbers("SELECT found.document, found.number FROM lookup found", query);
    for (SqlRows rows = m_sql->Select(find.Add(" ORDER BY found.number, found.document LIMIT ?", few + 1));
         rows.Next();) {
        if (ids.empty())
            lowest = rows.GetNumber(1);
        ids.push_back(rows.GetInteger(0));
    }
    if (ids.size() <= *query.limit)
        return ids;
    const bool areMany = ids.size() > few;
    std::ranges::shuffle(ids, m_random);
    if (areMany) { // the lowest only fill up
        Ids anywhere = FindAnywhere(query, lowest);
        std::ranges::shuffle(anywhere, m_random);
        std::erase_if(ids, [&](int64_t id) { return std::ranges::count(anywhere, id) != 0; });
        ids.insert(ids.begin(), anywhere.begin(), anywhere.end());
    }
    ids.resize(*query.limit);
    return ids;
}

// Looks at random places of the index, so that it doesn't matter how many there are.
DocumentDatabase::Ids DocumentDatabase::FindAnywhere(const DocumentQuery& query, double lowest)
{
    constexpr size_t mostPlaces = 64;
    constexpr size_t neighbours = 2; // of each place: looking costs more than reading on
    SqlRows ends = m_sql->Select(FindNumbers("SELECT (SELECT found.number FROM lookup found", query)
                                     .Add(" ORDER BY found.number DESC LIMIT 1), (SELECT max(id) FROM document)"));
    ends.Next();
    const double highest = ends.GetNumber(0);
    const double newest = ends.GetNumber(1);
    const auto pick = [&](double from, double to) { return std::uniform_real_distribution(from, to)(m_random); };

    // Many may have the same whole number: among them the document decides, and some steps from there.
    constexpr int mostSteps = 32;
    const bool isWhole = std::floor(lowest) == lowest;
    SqlStatement find("");
    const size_t places = *query.limit * 3 / 2 / neighbours + 1; // some are found twice
    for (size_t place = 0; place < std::min(places, mostPlaces); ++place) {
        const double number = isWhole ? std::floor(pick(lowest, highest + 1)) : pick(lowest, highest);
        find.Add(place == 0 ? "SELECT * FROM (" : " UNION SELECT * FROM (")
            .Add("SELECT document FROM lookup WHERE collection = ? AND path = ? AND number IS NOT NULL"
                 " AND (number, document) >= (?, ?) AND number <= ? ORDER BY number, document LIMIT ? OFFSET ?) AS "
                 "place",
                 query.collection, query.path, number, static_cast<int64_t>(pick(0, newest)), highest, neighbours,
                 static_cast<int64_t>(pick(0, mostSteps)));
    }
    return ReadIds(m_sql->Select(find));
}

void DocumentDatabase::Merge(const DocumentReference& document, const Document& fields)
{
    if (fields.IsEmpty())
        return;
    std::vector<std::string> names;
    if (fields.Size() <= MostValues) // else all are read
        for (const auto& [name, value] : fields)
            names.push_back(name);
    Stored& stored = ReadForChange(document, names);
    const bool existed = stored.snapshot.exists;
    if (existed) {
        if (const auto size = FindSize(stored.version); size && !m_changePlaces.contains(GetKey(document)))
            m_sizes[stored.version.document] = *size;
    } else {
        if (!HasContent(fields))
            return;
        SqlRows rows = m_sql->Select("INSERT INTO document(collection, name) VALUES (?, ?) RETURNING id",
                                     document.collection, document.id);
        rows.Next();
        stored.version = {rows.GetInteger(0), 1};
        stored.snapshot.exists = true;
        m_sizes[stored.version.document] = 0;
        NoteVersion(document, stored.version);
        NoteChange(document, existed, true);
    }
    bool changed = false;
    for (const auto& [name, value] : fields)
        changed |= ChangeField(document, stored, name, value);
    if (changed && existed) {
        m_raised.insert(stored.version.document);
        NoteVersion(document, stored.version);
        Shorten(document, stored.version);
    }
}

// Tells whether it did. What this transaction has changed before stands with its changes.
bool DocumentDatabase::ChangeField(const DocumentReference& document, Stored& stored, const std::string& name,
                                   const Value& written)
{
    const bool isUnreadable = std::ranges::count(stored.unreadable, name) != 0;
    if (isUnreadable)
        RemoveUnreadable(stored, name, written);
    const auto place = m_changePlaces.find(GetKey(document));
    DocumentChange* change = place == m_changePlaces.end() ? nullptr : &m_changes[place->second];
    if (change && (change->before.Has(name) || change->after.Has(name))) {
        if (!MergeField(change->after, name, written))
            return false;
        if (!change->after.Has(name))
            stored.snapshot.data.Erase(name);
    } else {
        Value* const before = stored.snapshot.data.Find(name);
        Document after;
        if (before)
            after.Set(name, *before);
        if (!MergeField(after, name, written) && !isUnreadable)
            return false;
        change = &NoteChange(document, true, true);
        if (before)
            change->before.Set(name, std::move(*before));
        change->after.Add(std::move(after));
    }
    if (stored.unwritten.empty())
        m_unwritten.push_back(GetKey(document));
    stored.unwritten.insert(name);
    return true;
}

const DocumentTail* DocumentDatabase::FindTail(const DocumentReference& document) const
{
    const auto tail = std::ranges::find_if(m_tails, [&](const auto& one) { return Matches(one.documents, document); });
    return tail == m_tails.end() ? nullptr : &*tail;
}

void DocumentDatabase::Shorten(const DocumentReference& document, DocumentVersion version)
{
    constexpr int64_t every = 16; // changes
    if (version.change % every != 0)
        return;
    const DocumentTail* tail = FindTail(document);
    if (!tail)
        return;
    WriteFields();
    m_known.erase(GetKey(document));
    m_sql->Run("DELETE FROM field WHERE document = ?1 AND name <= (SELECT name FROM field WHERE document = ?1"
               " ORDER BY name DESC LIMIT 1 OFFSET ?2)",
               version.document, tail->kept);
    m_sizes.erase(version.document); // nobody has told how much went
}

void DocumentDatabase::Remove(const DocumentReference& document)
{
    Stored& stored = ReadForChange(document, {});
    if (!stored.snapshot.exists)
        return;
    DocumentChange& change = NoteChange(document, true, false);
    for (auto& [name, value] : stored.snapshot.data) {
        if (!change.before.Has(name) && !change.after.Has(name))
            change.before.Set(name, std::move(value));
        MarkAccount(document, name);
    }
    change.after.Clear();
    for (const char* rows : {"DELETE FROM field WHERE document = ?", "DELETE FROM lookup WHERE document = ?",
                             "DELETE FROM document WHERE id = ?"})
        m_sql->Run(rows, stored.version.document);
    NoteVersion(document, {});
    stored = {{}, document.collection, {document.id, false, {}}};
    stored.isWritten = true;
}

// Makes way for a value. A part of a map is none: the rest of the map may still be saved by somebody who can repair it.
void DocumentDatabase::RemoveUnreadable(Stored& stored, const std::string& name, const Value& written)
{
    if (written.As<Document>())
        throw ValueUnreadable("a map can't be changed that can't be read");
    const int64_t id = stored.version.document;
    m_sql->Run("DELETE FROM field WHERE document = ? AND name = ?", id, name);
    const std::string inside = name + ".";
    m_sql->Run("DELETE FROM lookup WHERE document = ? AND (path = ? OR substr(path, 1, length(?)) = ?)", id, name,
               inside, inside);
    std::erase(stored.unreadable, name);
}

// A field that has changed several times is written once: before somebody looks, or at the end.
void DocumentDatabase::WriteFields()
{
    for (const std::string& key : std::exchange(m_unwritten, {})) {
        Stored& stored = m_known.at(key);
        for (const std::string& name : std::exchange(stored.unwritten, {}))
            WriteField(m_changes[m_changePlaces.at(key)], stored, name);
        stored.isWritten = true;
    }
}

void DocumentDatabase::WriteField(const DocumentChange& change, Stored& stored, const std::string& name)
{
    const int64_t id = stored.version.document;
    int64_t& bytes = stored.bytes[name];
    Grow(id, -std::exchange(bytes, 0));
    if (const Value* value = change.after.Find(name)) {
        const std::string text = WriteValue(*value);
        bytes = CountRow(name, text);
        Grow(id, bytes);
        m_sql->Run("INSERT INTO field(document, name, value) VALUES (?, ?, ?)"
                   " ON CONFLICT (document, name) DO UPDATE SET value = excluded.value",
                   id, name, text);
    } else {
        m_sql->Run("DELETE FROM field WHERE document = ? AND name = ?", id, name);
    }
    MarkAccount(change.document, name);

    for (const DocumentIndex& index : m_indexes) {
        const size_t inside = std::min(index.path.find('.'), index.path.size());
        if (!Matches(index.collection, change.document.collection) || !Matches(index.path.substr(0, inside), name))
            continue;
        const std::string path = name + index.path.substr(inside);
        const Value* old = FindIndexed(change.before, path);
        const Value* now = FindIndexed(change.after, path);
        if (now && (stored.isWritten || !old || *now != *old))
            m_sql->Run(now->AsNumber() ? IndexNumber : IndexWord, id, path, change.document.collection,
                       MakeStored(*now));
        else if (!now && (stored.isWritten || old))
            m_sql->Run("DELETE FROM lookup WHERE document = ? AND path = ?", id, path);
    }
}

void DocumentDatabase::MarkAccount(const DocumentReference& document, std::string_view field)
{
    for (const DocumentIndex& mark : m_marks)
        if (Matches(mark.collection, document.collection) && mark.path == field)
            AccountTables::Mark(*m_sql, document.id);
}

// The one note on this document in this transaction.
DocumentChange& DocumentDatabase::NoteChange(const DocumentReference& document, bool existed, bool exists)
{
    const auto [place, isNew] = m_changePlaces.try_emplace(GetKey(document), m_changes.size());
    if (isNew)
        m_changes.push_back({document, existed, exists, {}, {}});
    DocumentChange& change = m_changes[place->second];
    change.exists = exists;
    return change;
}

} // namespace lantern
