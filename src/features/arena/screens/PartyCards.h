// The heroes of another player's party as cards, sorted by level.
#pragma once

#include "features/arena/ArenaUserEntry.h"
#include "features/characters/OwnedCharacter.h"
#include "features/characters/screens/UIPopupCharItem.h"
#include "ui/shared/RowList.h"

#include <memory>
#include <vector>

namespace lantern {

class PartyCards
{
public:
    using Heroes = std::vector<std::unique_ptr<OwnedCharacter>>;

    void Create(const View& screen);                // with a card list in "MainTab1"
    Heroes Show(const ArenaUserEntry::Team& party); // returns copies of the heroes, for the caller's own use

private:
    RowList<UIPopupCharItem> m_cards;
};

} // namespace lantern
