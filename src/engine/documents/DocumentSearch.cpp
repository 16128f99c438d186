#include "engine/documents/DocumentSearch.h"

#include "engine/documents/DocumentJson.h"
#include "engine/documents/DocumentPattern.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace lantern {

namespace {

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

// Documents that are too large must not make the queries of other players fail.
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

std::vector<int64_t> ReadIds(SqlRows rows)
{
    std::vector<int64_t> ids;
    while (rows.Next())
        ids.push_back(rows.GetInteger(0));
    return ids;
}

} // namespace

DocumentSearch::DocumentSearch(Sql& sql, DocumentRows& rows, const WorldDefinition& world)
    : m_sql(sql),
      m_rows(rows),
      m_indexes(world.indexes),
      m_random(world.seed)
{
}

std::vector<DocumentSnapshot> DocumentSearch::Find(const DocumentQuery& query)
{
    const Ids ids = FindIds(query);
    std::vector<DocumentSnapshot> documents;
    documents.reserve(ids.size());
    for (const std::span part : Split(ids)) {
        SqlStatement condition("");
        condition.AddList("document.id IN ", part);
        std::vector<StoredDocument> found = m_rows.Read(PassOverLarge(condition, query, "document.id"), query.fields);
        for (const int64_t id : part) {
            const auto getId = [](const StoredDocument& stored) { return stored.version.document; };
            const auto place = std::ranges::lower_bound(found, id, {}, getId);
            if (place != found.end() && getId(*place) == id && place->snapshot.isWhole)
                documents.push_back(std::move(place->snapshot));
        }
    }
    return documents;
}

DocumentSearch::Ids DocumentSearch::FindIds(const DocumentQuery& query)
{
    if (query.after) {
        SqlStatement find("SELECT id FROM document WHERE collection = ? AND name > ? ORDER BY name", query.collection,
                          *query.after);
        return ReadIds(m_sql.Select(query.limit ? find.Add(" LIMIT ?", *query.limit) : find));
    }
    for (const std::string& path : {query.path, query.highestBy.empty() ? query.path : query.highestBy})
        if (std::none_of(m_indexes.begin(), m_indexes.end(), [&](const DocumentIndex& index) {
                return Matches(index.collection, query.collection) && Matches(index.path, path);
            }))
            throw AccessDenied("no index of " + path.substr(0, 40) + " in " + query.collection.substr(0, 40));

    if (query.equals)
        return ReadIds(m_sql.Select("SELECT document FROM lookup WHERE collection = ? AND path = ? AND word = ?",
                                    query.collection, query.path, MakeStored(*query.equals)));
    if (!query.highestBy.empty())
        return ReadIds(m_sql.Select(FindHighest(query)));
    if (query.limit)
        return FindAny(query);
    return ReadIds(m_sql.Select(FindNumbers("SELECT found.document FROM lookup found", query)));
}

// As many as the query wants, whichever they are. Of a few, each is as likely as the others.
DocumentSearch::Ids DocumentSearch::FindAny(const DocumentQuery& query)
{
    const size_t few = std::max<size_t>(200, *query.limit);
    Ids ids;
    double lowest = 0;
    SqlStatement find = FindNumbers("SELECT found.document, found.number FROM lookup found", query);
    for (SqlRows rows = m_sql.Select(find.Add(" ORDER BY found.number, found.document LIMIT ?", few + 1));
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
DocumentSearch::Ids DocumentSearch::FindAnywhere(const DocumentQuery& query, double lowest)
{
    constexpr size_t mostPlaces = 64;
    constexpr size_t neighbours = 2; // of each place: looking costs more than reading on
    SqlRows ends = m_sql.Select(FindNumbers("SELECT (SELECT found.number FROM lookup found", query)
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
    return ReadIds(m_sql.Select(find));
}

void DocumentSearch::Update(int64_t document, const DocumentChange& change, const std::string& field, bool isSure)
{
    for (const DocumentIndex& index : m_indexes) {
        const size_t inside = std::min(index.path.find('.'), index.path.size());
        if (!Matches(index.collection, change.document.collection) || !Matches(index.path.substr(0, inside), field))
            continue;
        const std::string path = field + index.path.substr(inside);
        const Value* old = FindIndexed(change.before, path);
        const Value* now = FindIndexed(change.after, path);
        if (now && (!isSure || !old || *now != *old))
            m_sql.Run(now->AsNumber() ? IndexNumber : IndexWord, document, path, change.document.collection,
                      MakeStored(*now));
        else if (!now && (!isSure || old))
            m_sql.Run("DELETE FROM lookup WHERE document = ? AND path = ?", document, path);
    }
}

void DocumentSearch::Remove(int64_t document)
{
    m_sql.Run("DELETE FROM lookup WHERE document = ?", document);
}

} // namespace lantern
