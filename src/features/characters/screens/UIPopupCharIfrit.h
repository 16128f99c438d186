// Upgrade screen for the ifrit of a hero: a guardian spirit, whose level gives six of the hero's stats the same bonus.
#pragma once

#include "ui/shared/IfritScreen.h"

namespace lantern {

class OwnedCharacter;

class UIPopupCharIfrit : public IfritScreen
{
public:
    UIPopupCharIfrit() : IfritScreen(PopupId::UIPopupCharIfritDesc) {}

    void Reset();

protected:
    void ShowBonuses(bool bHighest) override;

private:
    OwnedCharacter* m_hero = nullptr;
};

} // namespace lantern
