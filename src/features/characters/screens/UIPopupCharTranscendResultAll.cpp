/*
 * Fills each card from the player's collection by id. The hero must exist there, since the result
 * is dereferenced unchecked.
 */
#include "features/characters/screens/UIPopupCharTranscendResultAll.h"

#include "features/characters/CharacterCollection.h"
#include "player/PlayerData.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharTranscendResultAll);

void UIPopupCharTranscendResultAll::Show(UIPopupCharItem& card, int charId)
{
    card.Reset(*Player().Characters().GetCharacter(charId));
}

} // namespace lantern
