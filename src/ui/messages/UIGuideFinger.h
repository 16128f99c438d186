// Tutorial pointer: a finger that taps on its target for a moment. On a joystick, it pushes until the player does.
// Hidden while something covers the target.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIGuideFinger : public View
{
public:
    void Reset(const SceneObject& target);
    void OnUpdate() override;

private:
    bool IsTargetReachable(Vec2 position) const;

    WeakRef<const SceneObject> m_target;
    double m_time = 0; // seconds until it disappears
};

} // namespace lantern
