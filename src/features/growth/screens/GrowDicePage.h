// The raid's dice: coins are rolled for strength, and the better the hand, the more of it.
#pragma once

#include "ui/shared/HoldButton.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class GrowDicePage : public ScreenPage
{
public:
    void Refresh(ListScroll scroll) override;

    void OnCreate() override;
    void OnHide() override { m_bRollsOn = false; }
    void OnUpdate() override;

private:
    Task<> RollAsync();
    void TogglePlayAll();
    void ShowDice(bool bFlash) const;

    HoldButton* m_button = nullptr;
    bool m_bRollsOn = false; // by itself, after the button was released
    double m_time = 0;       // since the last roll
};

} // namespace lantern
