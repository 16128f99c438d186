// Card of a hero in a list. A tap opens the hero's screen, unless the list sets another handler.
#pragma once

#include "ui/shared/SummonedCardItem.h"

namespace lantern {

class CharDeck;
class OwnedCharacter;

class UIPopupCharItem : public SummonedCardItem
{
public:
    void Reset(const OwnedCharacter& hero);
    void ResetArenaGlobal(const CharDeck& decks) const; // called after Reset: shows the number of the hero's team
    void SetUnEquipChar() const;                        // hides what only makes sense in the player's own collection

private:
    int m_charId = 0;
};

} // namespace lantern
