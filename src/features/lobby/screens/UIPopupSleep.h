// Power-saving screen while the party fights on: a clock, and what was earned since it opened. A drag closes it.
#pragma once

#include "ui/UIPopupBase.h"

#include <vector>

namespace lantern {

class UIPopupSleep : public UIPopupBase
{
public:
    void Reset();
    void Refresh() override;
    void OnRelease();
    bool KeyDownEsc() override { return true; }

    void OnCreate() override;
    void OnUpdate() override;
    void OnHide() override; // restores the game, however the screen is closed

private:
    void RefreshAutoBoss();
    void UpdateDrag();

    std::vector<WeakRef<SceneObject>> m_hidden;
    double m_goldAtStart = 0;
    double m_elapsed = 0;
    bool m_bAsleep = false;
    bool m_bPressed = false;
    Vec2 m_pressPosition;
};

} // namespace lantern
