// Asks where in the party a hero is to stand. The places can be tapped on the screen below (DeckPage), which gets the
// hero from here.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class OwnedCharacter;

class UIPopupCharEquipProcess : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(const OwnedCharacter& hero);
    void OnClickEsc() override; // without placing the hero

    const OwnedCharacter& GetHero() const { return *m_hero; }

private:
    const OwnedCharacter* m_hero = nullptr;
};

} // namespace lantern
