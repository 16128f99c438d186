// Reads leaderboard documents, whose rows have numbers as keys ("0", "1" ...), possibly with gaps.
#pragma once

#include "player/shared/DocumentFields.h"

#include <vector>

namespace lantern {

// The top 100, in order.
template <class Entry>
std::vector<Entry> ReadRankingRows(const Document& document)
{
    constexpr int MaxRows = 100;
    std::vector<Entry> entries;
    DocumentFields rows = DocumentFields::Loader(document);
    for (int row = 0; row < MaxRows; ++row)
        rows.Map(row, [&entries](DocumentFields& fields) { entries.emplace_back().VisitFields(fields); });
    return entries;
}

} // namespace lantern
