// A virtual joystick, which appears where the finger goes down. Its child "Background" is the ground, in which "Handle"
// follows the finger.
#pragma once

#include "engine/scene/WeakRef.h"
#include "engine/ui/PointerTarget.h"

namespace lantern {

class Joystick : public PointerTarget
{
public:
    Vec2 GetDirection() const { return m_direction; } // at most 1 long; (0, 0) while untouched

    void OnCreate() override;
    void OnHide() override { LetGo(); }
    void OnPress(Vec2 place) override;
    void OnRelease(Vec2) override { LetGo(); }
    void OnCancel() override { LetGo(); }
    bool ClaimsDrag(Vec2) override { return true; }
    void OnDrag(Vec2 place) override;
    void OnDragEnd() override { LetGo(); }

private:
    void LetGo();

    WeakRef<SceneObject> m_background;
    WeakRef<SceneObject> m_handle;
    Vec2 m_direction;
};

} // namespace lantern
