// A sequence of taps in one place and one rhythm, for PointerInput. They count as decided before the first one, so that
// they don't reach what appears meanwhile, unless it has been visible for a while. A sequence ends with a pause clearly
// longer than the others, or with a tap elsewhere.
#pragma once

#include "engine/scene/Geometry.h"

namespace lantern {

class SceneObject;

class TapRow
{
public:
    static constexpr double DecisionSeconds = 0.45; // reaction time: from seeing something to the tap

    // Begins with this tap on the target, or on nothing. What has appeared until `known` was opened by the player.
    TapRow(const SceneObject* target, Vec2 place, double now, double known);

    // Continues the sequence `last`, unless this tap is too different from it.
    void Follow(const TapRow& last);
    void Hear() { m_isHeard = true; } // its last tap has reached something
    void Release(double now) { m_time = now; }

    bool IsOver(double now) const;
    double GetDecision() const { return m_decided; } // the time at which it was decided, before the first tap
    double GetLastDecision() const; // the same for the last tap: later when something has been visible long enough

private:
    double GetBlindSeconds() const;
    bool GoesOn(Vec2 next, double pause) const;

    Vec2 m_place;     // of its last tap
    Box m_thing;      // the target of that tap
    bool m_isPicture; // whether the target is a TapThrough page
    double m_time;    // when the finger went up
    double m_decided;
    double m_pause = 0; // between two taps
    bool m_pictures;    // whether any target was such a page
    bool m_isHeard = false;
};

} // namespace lantern
