// Taps that follow each other in one place and one rhythm, for PointerInput: all of them were decided before the first
// one. A row ends when its player has looked, after a pause clearly longer than the others, or aims elsewhere. Until
// then he still reaches what has been there for a while: who taps again since nothing happens is heard.
#pragma once

#include "engine/scene/Geometry.h"

namespace lantern {

class SceneObject;

class TapRow
{
public:
    static constexpr double DecisionSeconds = 0.45; // from what one sees to the tap

    // One that begins with this tap on the target, or on nothing. What has come until `known` he has brought himself.
    TapRow(const SceneObject* target, Vec2 place, double now, double known);

    // It was no beginning, unless he means something else by now.
    void Follow(const TapRow& last);
    void Hear() { m_isHeard = true; } // its last tap has reached something
    void Release(double now) { m_time = now; }

    bool IsOver(double now) const;
    double GetDecision() const { return m_decided; } // when: before the first one
    double GetLastDecision() const; // of the last tap: the next picture is meant, too, and what he must have seen

private:
    double GetBlindSeconds() const;
    bool GoesOn(Vec2 next, double pause) const;

    Vec2 m_place;     // of its last tap
    Box m_thing;      // what that one hit
    bool m_isPicture; // and whether one taps through that
    double m_time;    // when the finger went up
    double m_decided;
    double m_pause = 0; // between two taps
    bool m_pictures;    // were among them
    bool m_isHeard = false;
};

} // namespace lantern
