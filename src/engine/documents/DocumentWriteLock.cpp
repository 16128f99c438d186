#include "engine/documents/DocumentWriteLock.h"

#include <array>
#include <functional>
#include <set>

namespace lantern {

DocumentWriteLock::DocumentWriteLock(std::span<const DocumentChange> changes)
{
    static std::array<std::mutex, 1024> turns; // some documents share one, which rarely matters
    std::set<size_t> places;                   // sorted, against deadlocks
    for (const DocumentChange& change : changes)
        places.insert(std::hash<DocumentReference>()(change.document) % turns.size());
    for (const size_t place : places)
        m_turns.emplace_back(turns[place]);
}

} // namespace lantern
