// Runs queries on indexed fields. The table `lookup` is the index: it holds the values of these fields.
#pragma once

#include "engine/documents/DocumentRows.h"
#include "engine/documents/Sql.h"
#include "engine/documents/WorldDefinition.h"

#include <cstdint>
#include <random>
#include <string>
#include <vector>

namespace lantern {

class DocumentSearch
{
public:
    DocumentSearch(Sql& sql, DocumentRows& rows, const WorldDefinition& world);

    std::vector<DocumentSnapshot> Find(const DocumentQuery& query);

    // Updates the index after a change of a field. `isUpToDate`: the index matches the state before the change.
    void Update(int64_t document, const DocumentChange& change, const std::string& field, bool isUpToDate);
    void Remove(int64_t document);

private:
    using Ids = std::vector<int64_t>;
    Ids FindIds(const DocumentQuery& query);
    Ids FindRandom(const DocumentQuery& query);
    Ids SampleIndex(const DocumentQuery& query, double lowest);

    Sql& m_sql;
    DocumentRows& m_rows;
    const std::vector<DocumentIndex> m_indexes;
    std::mt19937_64 m_random;
};

} // namespace lantern
