// Timers that debounce saves: each upgrade restarts the timer of its kind. As any save writes everything that has
// changed, it clears all timers.
//
// SaveKind::QUEST is the periodic save, twenty minutes after the last one.
#pragma once

#include "core/AppTypes.h"
#include "core/Enumeration.h"

#include <optional>

namespace lantern {

class DelayedSaves
{
public:
    // After each save: only the periodic one stays scheduled.
    void Reset();

    void Schedule(SaveKind kind, double seconds) { m_secondsLeft[kind] = seconds; }
    // For the next tick: all changes of one tap are saved together.
    void Add() { m_bNext = true; }

    // Returns whether a save is due.
    bool Tick(double seconds);

private:
    EnumArray<SaveKind, std::optional<double>> m_secondsLeft; // none: not scheduled
    bool m_bNext = false;
};

} // namespace lantern
