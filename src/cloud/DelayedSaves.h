// Pending saves, debounced: each upgrade restarts the timer of its kind. A save that comes earlier for another reason
// includes all pending parts; only the periodic full save keeps its time.
#pragma once

#include "player/UserParts.h"

#include <optional>

namespace lantern {

class DelayedSaves
{
public:
    // Nothing waits but the full save, which comes by itself.
    void Reset();

    void Schedule(SaveKind kind, double seconds) { m_seconds[kind] = seconds; }
    // With the next save, or at the next tick: what one tap has changed is saved together.
    void Add(UserParts parts) { m_next |= parts | UserPart::BASE; }

    // Counts down; gives what has to be saved now.
    UserParts Tick(double seconds);

    // What a save of these parts takes along. It no longer waits.
    UserParts TakePending(UserParts parts);

private:
    EnumArray<SaveKind, std::optional<double>> m_seconds; // left; none: nothing waits
    UserParts m_next;
};

} // namespace lantern
