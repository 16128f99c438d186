// Base of components that receive touches and the mouse. The topmost object that has one takes the touch; images and
// texts have none, so a cover over a button lets the tap through.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

namespace lantern {

class PointerTarget : public Component
{
public:
    // A tap calls press, release, click. Places are those of the canvas. Objects that are hidden by then get no call.
    virtual void OnPress(Vec2) {}
    virtual void OnRelease(Vec2) {} // wherever the finger is
    virtual void OnClick() {}
    virtual void OnLeave() {}  // the finger slides beside it; the release follows all the same
    virtual void OnCancel() {} // the press became a drag of something else: no release follows

    // A finger went down here or on something further inside.
    virtual void OnTouchWithin() {}

    // Asked while the finger moves, `by` from where it went down, from the innermost object outwards. The first that
    // returns true gets the rest of the drag.
    virtual bool ClaimsDrag(Vec2) { return false; }
    virtual void OnDrag(Vec2) {}
    virtual void OnDragEnd() {}

    virtual bool OnWheel(float) { return false; } // steps upwards; false passes them on to the parent
};

// Takes touches and does nothing with them: what lies below can't be tapped.
class TouchBlock : public PointerTarget
{
};

// Marks a button whose tap spends something or can't be undone. It ignores accidental taps, see TapFilter.
class Costly : public Component
{
};

// Marks a button that fills the screen, for pages that a tap anywhere turns.
class TapToContinue : public Component
{
};

} // namespace lantern
