// Pointer input: finds the object under a touch or the mouse (hit test), and sends it the events. Called by the window,
// scripts and tests. Positions are in canvas coordinates.
//
// Targets ignore accidental taps: those marked as Costly all that TapFilter detects, others only the second click of a
// double click, if they appeared after the first.
#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/PointerTarget.h"
#include "engine/ui/TapFilter.h"

#include <optional>
#include <vector>

namespace lantern {

class PointerInput
{
public:
    static PointerInput& Get();

    // The mouse is finger 0.
    void Press(Vec2 position, int finger = 0);
    void Move(Vec2 position, int finger = 0);
    void Release(Vec2 position, int finger = 0);
    void Wheel(Vec2 position, float steps); // up is positive
    void CancelAll();                       // the window lost the focus
    void AcceptNewTargets();                // after other input: the player expects what it opens
    void EndFrame();

    bool WasPressed() const { return m_pressed; } // a finger went down in this frame
    std::optional<Vec2> GetTouch() const;         // position of the first finger that is down

    // Hit test: the object that a tap at this position would reach, or null.
    static SceneObject* FindTarget(Vec2 position);
    // Whether a tap there is ignored, because it was meant for a target that was there before. It can still start a
    // drag.
    bool IsAccidentalTap(Vec2 position) const;

    static constexpr float DragThreshold = 24; // distance after which a press becomes a drag

private:
    struct Finger
    {
        int number;
        Vec2 start;
        Vec2 position;
        WeakRef<SceneObject> touched;
        WeakRef<SceneObject> pressed; // null if the tap was accidental
        WeakRef<PointerTarget> dragged;
    };

    Finger* Find(int number);
    void StartDrag(Finger& finger);

    std::vector<Finger> m_fingers;
    TapFilter m_filter;
    bool m_pressed = false;
};

} // namespace lantern
