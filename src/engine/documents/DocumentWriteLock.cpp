#include "engine/documents/DocumentWriteLock.h"

#include <array>
#include <functional>
#include <set>

namespace lantern {

DocumentWriteLock::DocumentWriteLock(std::span<const DocumentChange> changes)
{
    static std::array<std::mutex, 1024> mutexes; // some documents share one, which rarely matters
    std::set<size_t> indexes;                    // sorted, against deadlocks
    for (const DocumentChange& change : changes)
        indexes.insert(std::hash<DocumentReference>()(change.document) % mutexes.size());
    for (const size_t index : indexes)
        m_locks.emplace_back(mutexes[index]);
}

} // namespace lantern
