// Asks the player to tap the slot of a deck for a hero. The page below (DeckPage) shows the slots and places the hero.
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
