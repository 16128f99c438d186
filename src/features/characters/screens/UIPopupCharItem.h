// A hero in a list. A tap opens the hero's own screen, unless the list has something else in mind.
#pragma once

#include "ui/shared/SummonedCardItem.h"

namespace lantern {

class CharDeck;
class OwnedCharacter;

class UIPopupCharItem : public SummonedCardItem
{
public:
    void Reset(const OwnedCharacter& hero);
    void ResetArenaGlobal(const CharDeck& decks) const; // after Reset: marks the hero with its team
    void SetUnEquipChar() const;                        // a hero of another player, or in battle

private:
    int m_charId = 0;
};

} // namespace lantern
