// Fingers and the mouse: brings what they do to the objects under them. The window feeds it before the frame's
// callbacks run, as do scripts and tests. Places are those of the canvas.
//
// Who taps a place again at once means what he saw there. So a quick second tap reaches only what the first one has
// reached, or the next of its kind, as in a list or where screens lie over each other: never what has come meanwhile.
#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/PointerTarget.h"

#include <optional>
#include <string>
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
    void EndFrame();

    bool WasPressed() const { return m_pressed; } // a finger went down in this frame
    std::optional<Vec2> GetTouch() const;         // where the first finger is, while it is down

    // What a tap at this place would reach, or none.
    static SceneObject* FindTarget(Vec2 place);
    // A tap there now would be a quick second one, for what has gone. A drag may begin all the same.
    bool IsTooSoon(Vec2 place) const;

    static constexpr float DragStart = 24; // how far a finger may tremble before it drags

private:
    struct Finger
    {
        int number;
        Vec2 start;
        Vec2 place;
        Ref<SceneObject> touched;
        Ref<SceneObject> pressed; // none when that was too soon
        Ref<PointerTarget> dragged;
    };

    static constexpr double AtOnce = 0.5;  // seconds
    static constexpr float SamePlace = 80; // so far apart are two taps of a thumb that means one place

    // The last tap that wasn't too soon.
    struct Tap
    {
        Vec2 place;
        Ref<SceneObject> target;
        std::string name;     // of the target, which may be gone
        uint64_t showing = 0; // what was shown later has come meanwhile
    };

    Finger* Find(int number);
    void StartDrag(Finger& finger);

    std::vector<Finger> m_fingers;
    Tap m_last;
    double m_rest = AtOnce; // seconds since then
    bool m_pressed = false;
};

} // namespace lantern
