// Rankings are documents of numbered rows: "0", "1" ... Some may be missing.
#pragma once

#include "player/shared/DocumentFields.h"

#include <vector>

namespace lantern {

// The first hundred, in their order.
template <class Entry>
std::vector<Entry> ReadRankingRows(const Document& document)
{
    constexpr int ShownRows = 100;
    std::vector<Entry> entries;
    DocumentFields rows = DocumentFields::Loader(document);
    for (int row = 0; row < ShownRows; ++row)
        rows.Map(row, [&entries](DocumentFields& fields) { entries.emplace_back().VisitFields(fields); });
    return entries;
}

} // namespace lantern
