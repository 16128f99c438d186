#include "features/characters/screens/UIPopupCharLevelReset.h"

#include "core/GameNumber.h"
#include "features/characters/OwnedCharacter.h"
#include "features/characters/screens/UIPopupCharView.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupCharLevelReset);

void UIPopupCharLevelReset::OnCreate()
{
    ResetPopup::OnCreate();
    Bind("Free/BtnOk", &UIPopupCharLevelReset::OnClickOk);
}

void UIPopupCharLevelReset::Reset(OwnedCharacter& hero)
{
    m_hero = &hero;
    const double price = hero.GetLevelResetCost();
    Show(GameUtil::FormatBigNumber(hero.GetUsedExp()), price);
    SetShown("BtnOk", price > 0);
    SetShown("Free", price <= 0);
}

UpgradeResult UIPopupCharLevelReset::DoReset()
{
    return m_hero->ResetLevel();
}

void UIPopupCharLevelReset::OnDone()
{
    if (auto* view = Opened<UIPopupCharView>())
        view->Refresh();
}

} // namespace lantern
