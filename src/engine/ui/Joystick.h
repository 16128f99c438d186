// A virtual joystick. Its child "Background" appears where the finger goes down, and "Handle" in it follows the finger.
#pragma once

#include "engine/scene/WeakRef.h"
#include "engine/ui/PointerTarget.h"

namespace lantern {

class Joystick : public PointerTarget
{
public:
    Vec2 GetDirection() const { return m_direction; } // at most 1 long; (0, 0) if released

    void OnCreate() override;
    void OnHide() override { Reset(); }
    void OnPress(Vec2 position) override;
    void OnRelease(Vec2) override { Reset(); }
    void OnCancel() override { Reset(); }
    bool ClaimsDrag(Vec2) override { return true; }
    void OnDrag(Vec2 position) override;
    void OnDragEnd() override { Reset(); }

private:
    void Reset();

    WeakRef<SceneObject> m_background;
    WeakRef<SceneObject> m_handle;
    Vec2 m_direction;
};

} // namespace lantern
