// Base of components that receive touch and mouse events. The topmost object with such a component receives the event;
// images and texts have none, so taps pass through them.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/SceneObject.h"

namespace lantern {

class PointerTarget : public Component
{
public:
    virtual Box GetHitBox() const { return GetObject().GetBox(); } // in the object's coordinates

    // A tap calls OnPress, OnRelease and OnClick. Positions are in canvas coordinates. Hidden objects aren't called.
    virtual void OnPress(Vec2) {}
    virtual void OnRelease(Vec2) {} // also outside of the object
    virtual void OnClick() {}
    virtual void OnLeave() {}  // for each move of the finger outside of the object; OnRelease still follows
    virtual void OnCancel() {} // the press became a drag of another object: OnRelease doesn't follow

    // A finger went down on this object or a descendant.
    virtual void OnTouchWithin() {}

    // Called while the finger moves, with the distance from where it went down, from the innermost object outwards. The
    // first that returns true receives the rest of the drag.
    virtual bool ClaimsDrag(Vec2) { return false; }
    virtual void OnDrag(Vec2) {}
    virtual void OnDragEnd() {}

    virtual bool OnWheel(float) { return false; } // steps upwards; false passes them on to the parent
};

// Blocks touches, so that objects behind it can't be tapped.
class TouchBlock : public PointerTarget
{
};

// Marks a button whose tap spends something or can't be undone. It ignores accidental taps, see TapFilter.
class Costly : public Component
{
};

// Marks a button that fills the screen, for pages that advance with a tap anywhere.
class TapToContinue : public Component
{
};

} // namespace lantern
