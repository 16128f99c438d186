// Passes touches and the mouse to the objects under them. The window feeds it before the frame's callbacks run, as do
// scripts and tests. Places are those of the canvas.
//
// Targets receive each tap, except that Costly ones, and all of them after a double click, ignore accidental taps:
// those for which the player decided before the target was visible.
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
    void Press(Vec2 place, int finger = 0);
    void Move(Vec2 place, int finger = 0);
    void Release(Vec2 place, int finger = 0);
    void Wheel(Vec2 place, float steps); // up is positive
    void CancelAll();                    // the window lost its input
    void AcceptNewTargets();             // after other input: the player expects what it opens
    void EndFrame();

    bool WasPressed() const { return m_pressed; } // a finger went down in this frame
    std::optional<Vec2> GetTouch() const;         // where the first finger is, while it is down

    // What a tap at this place would reach, or none.
    static SceneObject* FindTarget(Vec2 place);
    // Whether a tap there is ignored, since it was meant for what was there before. A drag may begin all the same.
    bool IsAccidentalTap(Vec2 place) const;

    static constexpr float DragStart = 24; // how far a finger may tremble before it drags

private:
    struct Finger
    {
        int number;
        Vec2 start;
        Vec2 place;
        WeakRef<SceneObject> touched;
        WeakRef<SceneObject> pressed; // none when the tap was accidental
        WeakRef<PointerTarget> dragged;
    };

    Finger* Find(int number);
    void StartDrag(Finger& finger);

    std::vector<Finger> m_fingers;
    TapFilter m_filter;
    bool m_pressed = false;
};

} // namespace lantern
