// Boss raid dice: each roll costs coins and gives a stat bonus that depends on the combination.
#pragma once

#include "ui/shared/RepeatButton.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class GrowDicePage : public ScreenPage
{
public:
    void Refresh(ListScroll scroll) override;

    void OnCreate() override;
    void OnHide() override { m_bAutoRolling = false; }
    void OnUpdate() override;

private:
    Task<> RollAsync();
    void TogglePlayAll();
    void ShowDice(bool bFlash) const;

    RepeatButton* m_button = nullptr;
    bool m_bAutoRolling = false; // continues after the button is released
    double m_time = 0;           // since the last roll
};

} // namespace lantern
