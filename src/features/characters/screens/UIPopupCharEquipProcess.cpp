/*
 * Holds the hero to be placed while the player picks a slot, and redraws the open DeckPage on
 * Reset and after closing. The hero isn't owned and must outlive the popup's use of it.
 */
#include "features/characters/screens/UIPopupCharEquipProcess.h"

#include "features/characters/OwnedCharacter.h"
#include "features/characters/screens/DeckPage.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ModelSlot.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharEquipProcess);

void UIPopupCharEquipProcess::OnCreate()
{
    Bind("btnCancel", &UIPopupCharEquipProcess::OnClickEsc);
}

void UIPopupCharEquipProcess::Reset(const OwnedCharacter& hero)
{
    // Set before the page is redrawn, because GetHero dereferences it.
    m_hero = &hero;
    ShowModel(Find("Item/Char/Char"), hero.GetModelName());
    if (DeckPage* page = DeckPage::GetOpen())
        page->Refresh();
}

void UIPopupCharEquipProcess::OnClickEsc()
{
    UIPopupBase::OnClickEsc();
    if (DeckPage* page = DeckPage::GetOpen())
        page->Refresh();
}

} // namespace lantern
