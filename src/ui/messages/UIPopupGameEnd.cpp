#include "ui/messages/UIPopupGameEnd.h"

#include "core/TextId.h"
#include "ui/GameManager.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGameEnd);

void UIPopupGameEnd::OnCreate()
{
    Bind("BtnSleep", &UIPopupGameEnd::OnClickSleep);
    Bind("BtnEnd", &UIPopupGameEnd::OnClickEnd);
}

void UIPopupGameEnd::OnClickSleep()
{
    UIManager::Instance().OpenScreen(PopupId::UIPopupSleep);
    OnClickEsc();
}

void UIPopupGameEnd::OnClickEnd()
{
    ShowMessage(TextId::SavingJourney);
    GameManager::Instance().SaveAndQuit();
}

} // namespace lantern
