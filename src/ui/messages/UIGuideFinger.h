// A finger that taps at something for a moment, to show what to press. Where there is a stick to push, it pushes one
// until the player has done so, too. It hides while something else lies over what it shows.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIGuideFinger : public View
{
public:
    void Reset(const SceneObject& target);
    void OnUpdate() override;

private:
    bool IsReached(Vec2 place) const;

    WeakRef<const SceneObject> m_target;
    double m_time = 0; // that it still shows
};

} // namespace lantern
