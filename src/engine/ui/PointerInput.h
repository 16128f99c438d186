// Passes touches and the mouse to the objects under them. The window feeds it before the frame's callbacks run, as do
// scripts and tests. Places are those of the canvas.
//
// Protection against accidental taps: a tap reaches only what was visible at its place one reaction time ago, and not
// what has appeared or been uncovered there since. Exempt is what the player's own last input has opened. Rapid taps in
// one place count as decided before the first one.
#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/PointerTarget.h"
#include "engine/ui/TapMemory.h"
#include "engine/ui/TapRow.h"

#include <optional>
#include <vector>

namespace lantern {

class PointerInput
{
public:
    static PointerInput& Get();

    // The mouse is finger 0.
    void Press(Vec2 place, int finger = 0);
    void Move(Vec2 place, int finger = 0);
    void Release(Vec2 place, int finger = 0);
    void Wheel(Vec2 place, float steps); // up is positive
    void CancelAll();                    // the window lost its input
    void ExpectNews();                   // after other input of the player: what that opens may be tapped at once
    void EndFrame();

    bool WasPressed() const { return m_pressed; } // a finger went down in this frame
    std::optional<Vec2> GetTouch() const;         // where the first finger is, while it is down

    // What a tap at this place would reach, or none.
    static SceneObject* FindTarget(Vec2 place);
    // Whether a tap there is ignored, since it was meant for what was there before. A drag may begin all the same.
    bool IsTooSoon(Vec2 place) const;

    static constexpr float DragStart = 24; // how far a finger may tremble before it drags

private:
    struct Finger
    {
        int number;
        Vec2 start;
        Vec2 place;
        WeakRef<SceneObject> touched;
        WeakRef<SceneObject> pressed; // none when that was too soon
        WeakRef<PointerTarget> dragged;
    };

    Finger* Find(int number);
    void StartDrag(Finger& finger);
    TapRow FindRow(const SceneObject* target, Vec2 place) const;

    std::vector<Finger> m_fingers;
    TapMemory m_memory;
    std::optional<TapRow> m_row;
    double m_now = 0;   // seconds; a stall counts as one long frame
    double m_known = 0; // what has appeared until then was opened by the player
    bool m_pressed = false;
};

} // namespace lantern
