// A hero's ifrit, which raises six of its stats alike.
#pragma once

#include "ui/shared/IfritScreen.h"

namespace lantern {

class OwnedCharacter;

class UIPopupCharIfrit : public IfritScreen
{
public:
    UIPopupCharIfrit() : IfritScreen(UserPart::CHARACTERS, PopupId::UIPopupCharIfritDesc, PopupId::UIPopupCharView) {}

    void Reset();

protected:
    void ShowBonuses(bool bHighest) override;

private:
    OwnedCharacter* m_hero = nullptr;
};

} // namespace lantern
