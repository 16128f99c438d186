// A finger that taps at something for a moment, to show what to press.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIGuideFinger : public View
{
public:
    void Reset(const SceneObject& target);
    void OnUpdate() override;

private:
    Ref<const SceneObject> m_target;
    double m_time = 0; // that it still shows
    bool m_bTouched = false;
};

} // namespace lantern
