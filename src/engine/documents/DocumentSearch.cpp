#include "engine/documents/DocumentSearch.h"

#include "engine/documents/DocumentJson.h"
#include "engine/documents/DocumentPattern.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace lantern {

namespace {

// The value to index: a number or a text at this path.
const Value* FindIndexed(const Document& fields, const std::string& path)
{
    const Value* value = fields.FindPath(path);
    return value && (value->AsNumber() || value->As<std::string>()) ? value : nullptr;
}

// As it is stored, with invalid UTF-8 replaced.
Value Normalise(const Value& value)
{
    return ReadValue(WriteValue(value));
}

constexpr std::string_view IndexNumber =
    "INSERT INTO lookup(document, path, collection, number) VALUES (?, ?, ?, ?)"
    " ON CONFLICT (document, path) DO UPDATE SET number = excluded.number, word = NULL";
constexpr std::string_view IndexWord =
    "INSERT INTO lookup(document, path, collection, word) VALUES (?, ?, ?, ?)"
    " ON CONFLICT (document, path) DO UPDATE SET word = excluded.word, number = NULL";

// The index entries within the query's bounds, as "found".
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

// So that documents which are too large don't make the queries of other players fail.
SqlStatement& SkipLarge(SqlStatement& find, const DocumentQuery& query, std::string_view document)
{
    if (query.maxBytes)
        find.Add(" AND (SELECT sum(octet_length(part.value)) FROM field part WHERE part.document = ")
            .Add(document)
            .Add(") <= ?", *query.maxBytes);
    return find;
}

// The highest ones first, by the same field or by another.
SqlStatement OrderByHighest(const DocumentQuery& query)
{
    SqlStatement find("");
    if (query.highestBy == query.path) {
        find = FindNumbers("SELECT found.document FROM lookup found", query);
        SkipLarge(find, query, "found.document").Add(" ORDER BY found.number DESC, found.document DESC");
    } else {
        // Few or none may match, so the search ends after the highest 1000. It is no join: databases might begin one
        // with all matches.
        find.Add("SELECT rank.document FROM (SELECT document, number FROM lookup"
                 " WHERE collection = ? AND path = ? AND number IS NOT NULL"
                 " ORDER BY number DESC, document DESC LIMIT 1000) AS rank WHERE (",
                 query.collection, query.highestBy)
            .Add(FindNumbers("SELECT 1 FROM lookup found", query))
            .Add(" AND found.document = rank.document) = 1");
        SkipLarge(find, query, "rank.document").Add(" ORDER BY rank.number DESC, rank.document DESC");
    }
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
    for (const std::span chunk : Split(ids)) {
        SqlStatement condition("");
        condition.AddList("document.id IN ", chunk);
        std::vector<StoredDocument> found = m_rows.Read(SkipLarge(condition, query, "document.id"), query.fields);
        for (const int64_t id : chunk) {
            const auto getId = [](const StoredDocument& stored) { return stored.version.document; };
            const auto stored = std::ranges::lower_bound(found, id, {}, getId);
            if (stored != found.end() && getId(*stored) == id && stored->snapshot.isWhole)
                documents.push_back(std::move(stored->snapshot));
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
                                    query.collection, query.path, Normalise(*query.equals)));
    if (!query.highestBy.empty()) {
        Ids ids = ReadIds(m_sql.Select(OrderByHighest(query)));
        if (query.highestBy != query.path && query.limit && ids.size() < *query.limit)
            for (const int64_t id : FindRandom(query)) // perhaps others match that the search hasn't reached
                if (ids.size() < *query.limit && std::ranges::count(ids, id) == 0)
                    ids.push_back(id);
        return ids;
    }
    if (query.limit)
        return FindRandom(query);
    return ReadIds(m_sql.Select(FindNumbers("SELECT found.document FROM lookup found", query)));
}

// A random choice of as many as the query wants. Among few matches, each has the same probability.
DocumentSearch::Ids DocumentSearch::FindRandom(const DocumentQuery& query)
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
    const bool hasMore = ids.size() > few;
    std::ranges::shuffle(ids, m_random);
    if (hasMore) { // these were only the lowest ones: samples come first
        Ids sampled = SampleIndex(query, lowest);
        std::ranges::shuffle(sampled, m_random);
        std::erase_if(ids, [&](int64_t id) { return std::ranges::count(sampled, id) != 0; });
        ids.insert(ids.begin(), sampled.begin(), sampled.end());
    }
    ids.resize(*query.limit);
    return ids;
}

// Reads the index at random positions, so that the time doesn't depend on the number of matches.
DocumentSearch::Ids DocumentSearch::SampleIndex(const DocumentQuery& query, double lowest)
{
    constexpr size_t maxSamples = 64;
    constexpr size_t neighbours = 2; // rows read at each position: a seek costs more than reading on
    SqlRows ends = m_sql.Select(FindNumbers("SELECT (SELECT found.number FROM lookup found", query)
                                    .Add(" ORDER BY found.number DESC LIMIT 1), (SELECT max(id) FROM document)"));
    ends.Next();
    const double highest = ends.GetNumber(0);
    const double newest = ends.GetNumber(1);
    const auto pick = [&](double from, double to) { return std::uniform_real_distribution(from, to)(m_random); };

    // Many may have the same integer: among them a random document id decides, and some steps from there.
    constexpr int maxSteps = 32;
    const bool isWhole = std::floor(lowest) == lowest;
    SqlStatement find("");
    const size_t samples = *query.limit * 3 / 2 / neighbours + 1; // some are found twice
    for (size_t i = 0; i < std::min(samples, maxSamples); ++i) {
        const double number = isWhole ? std::floor(pick(lowest, highest + 1)) : pick(lowest, highest);
        find.Add(i == 0 ? "SELECT * FROM (" : " UNION SELECT * FROM (")
            .Add("SELECT document FROM lookup WHERE collection = ? AND path = ? AND number IS NOT NULL"
                 " AND (number, document) >= (?, ?) AND number <= ? ORDER BY number, document LIMIT ? OFFSET ?) AS "
                 "sample",
                 query.collection, query.path, number, static_cast<int64_t>(pick(0, newest)), highest, neighbours,
                 static_cast<int64_t>(pick(0, maxSteps)));
    }
    return ReadIds(m_sql.Select(find));
}

void DocumentSearch::Update(int64_t document, const DocumentChange& change, const std::string& field, bool isUpToDate)
{
    for (const DocumentIndex& index : m_indexes) {
        const size_t inside = std::min(index.path.find('.'), index.path.size());
        if (!Matches(index.collection, change.document.collection) || !Matches(index.path.substr(0, inside), field))
            continue;
        const std::string path = field + index.path.substr(inside);
        const Value* old = FindIndexed(change.before, path);
        const Value* now = FindIndexed(change.after, path);
        if (now && (!isUpToDate || !old || *now != *old))
            m_sql.Run(now->AsNumber() ? IndexNumber : IndexWord, document, path, change.document.collection,
                      Normalise(*now));
        else if (!now && (!isUpToDate || old))
            m_sql.Run("DELETE FROM lookup WHERE document = ? AND path = ?", document, path);
    }
}

void DocumentSearch::Remove(int64_t document)
{
    m_sql.Run("DELETE FROM lookup WHERE document = ?", document);
}

} // namespace lantern
