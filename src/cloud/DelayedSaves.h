// Pending saves, debounced: each upgrade restarts the timer of its kind. A save that comes earlier for another reason
// includes all pending parts.
//
// SaveKind::QUEST is the periodic save. It keeps its time, unless a save includes UserPart::QUESTS: that restarts its
// timer.
#pragma once

#include "player/UserParts.h"

#include <optional>

namespace lantern {

class DelayedSaves
{
public:
    // Only the periodic save stays scheduled.
    void Reset();

    void Schedule(SaveKind kind, double seconds) { m_secondsLeft[kind] = seconds; }
    // For the next save, or the next tick: all changes of one tap are saved together.
    void Add(UserParts parts) { m_next |= parts | UserPart::BASE; }

    // Returns the parts that are due.
    UserParts Tick(double seconds);

    // Adds all pending parts to those of a save, and clears them here.
    UserParts TakePending(UserParts parts);

private:
    EnumArray<SaveKind, std::optional<double>> m_secondsLeft; // none: not scheduled
    UserParts m_next;
};

} // namespace lantern
