/*
 * Applies LANTERN_SCREEN to each of the help dialogs, whose classes add nothing to TextPopup and
 * differ only in their type.
 */
#include "ui/shared/TextPopup.h"

#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharFameDesc);
LANTERN_SCREEN(UIPopupCharIfritDesc);
LANTERN_SCREEN(UIPopupCharViewCostumeDesc);
LANTERN_SCREEN(UIPopupCharViewDesc);
LANTERN_SCREEN(UIPopupCharWeaponDesc);
LANTERN_SCREEN(UIPopupDungeonViewDesc);
LANTERN_SCREEN(UIPopupFigureViewDesc);
LANTERN_SCREEN(UIPopupGuildDesc);
LANTERN_SCREEN(UIPopupGuildDungeonWarDesc);
LANTERN_SCREEN(UIPopupPetIfritDesc);

} // namespace lantern
