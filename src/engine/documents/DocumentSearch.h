// Finds documents by their fields. `lookup` holds those of which the world keeps an index, by value.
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

    // Keeps up with a field that has changed. `isSure`: it is still found by what it was before the change.
    void Update(int64_t document, const DocumentChange& change, const std::string& field, bool isSure);
    void Remove(int64_t document);

private:
    using Ids = std::vector<int64_t>;
    Ids FindIds(const DocumentQuery& query);
    Ids FindAny(const DocumentQuery& query);
    Ids FindAnywhere(const DocumentQuery& query, double lowest);

    Sql& m_sql;
    DocumentRows& m_rows;
    const std::vector<DocumentIndex> m_indexes;
    std::mt19937_64 m_random;
};

} // namespace lantern
