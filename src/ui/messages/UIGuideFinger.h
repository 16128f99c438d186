// A finger that points at something for a moment.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIGuideFinger : public View
{
public:
    void Reset(const SceneObject& target);
    void OnUpdate() override;

private:
    double m_time = 0; // that it still shows
};

} // namespace lantern
