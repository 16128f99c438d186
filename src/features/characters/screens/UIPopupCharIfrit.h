// Ifrit of a hero, which gives six of its stats the same bonus.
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
