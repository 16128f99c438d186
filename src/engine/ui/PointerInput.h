// Fingers and the mouse: brings what they do to the objects under them. The window feeds it before the frame's
// callbacks run, as do scripts and tests. Places are those of the canvas.
#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/PointerTarget.h"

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
    void EndFrame() { m_pressed = false; }

    bool WasPressed() const { return m_pressed; } // a finger went down in this frame
    std::optional<Vec2> GetTouch() const;         // where the first finger is, while it is down

    // What a tap at this place would reach, or none.
    static SceneObject* FindTarget(Vec2 place);

    static constexpr float DragStart = 24; // how far a finger may tremble before it drags

private:
    struct Finger
    {
        int number;
        Vec2 start;
        Vec2 place;
        Ref<SceneObject> pressed;
        Ref<PointerTarget> dragged;
    };

    Finger* Find(int number);
    static void StartDrag(Finger& finger);

    std::vector<Finger> m_fingers;
    bool m_pressed = false;
};

} // namespace lantern
