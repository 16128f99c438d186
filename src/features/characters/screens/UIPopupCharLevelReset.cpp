/*
 * Adds a free variant to LevelResetPopup: a cost of 0 or less swaps the paid button for the free
 * one. The hero is looked up through UIPopupCharView at each call, not stored.
 */
#include "features/characters/screens/UIPopupCharLevelReset.h"

#include "features/characters/OwnedCharacter.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharLevelReset);

void UIPopupCharLevelReset::OnCreate()
{
    LevelResetPopup::OnCreate();
    Bind("Free/BtnOk", &UIPopupCharLevelReset::OnClickOk);
}

void UIPopupCharLevelReset::Reset()
{
    LevelResetPopup::Reset();
    const bool bFree = FindCard().GetLevelResetCost() <= 0;
    SetShown("BtnOk", !bFree);
    SetShown("Free", bFree);
}

SummonedCard& UIPopupCharLevelReset::FindCard() const
{
    return UIPopupCharView::FindHero();
}

} // namespace lantern
