// Fingers and the mouse: brings what they do to the objects under them. The window feeds it before the frame's
// callbacks run, as do scripts and tests. Places are those of the canvas.
//
// A tap reaches what its player saw when he decided to tap, a moment ago: never what has come to that place since, or
// has been uncovered there. What he has brought himself by a tap elsewhere he knows. And who taps on and on in one
// place has decided that before the first time.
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
    void ExpectNews();                   // the player has done something else: what comes of it, he knows
    void EndFrame();

    bool WasPressed() const { return m_pressed; } // a finger went down in this frame
    std::optional<Vec2> GetTouch() const;         // where the first finger is, while it is down

    // What a tap at this place would reach, or none.
    static SceneObject* FindTarget(Vec2 place);
    // A tap there now would be meant for what was there before. A drag may begin all the same.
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
    double m_now = 0;   // seconds; of a stall only what could be seen
    double m_known = 0; // what has come until then, the player has brought himself
    bool m_pressed = false;
};

} // namespace lantern
