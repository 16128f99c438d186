#include "ui/messages/UIPopupGameEnd.h"

#include "core/TextId.h"
#include "ui/GameManager.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGameEnd);

namespace {
constexpr float QuitX = -243; // beside the button for sleep mode
} // namespace

void UIPopupGameEnd::OnCreate()
{
    Bind("BtnSleep", &UIPopupGameEnd::OnClickSleep);
    Bind("BtnEnd", &UIPopupGameEnd::OnClickEnd);
}

// At the title there is no battle to continue in sleep mode.
void UIPopupGameEnd::OnShow()
{
    const bool bInLobby = UIManager::Instance().GetGameScene() == GameScene::LOBBY;
    SetText("Message", GetText(bInLobby ? TextId::AskQuitGame : TextId::AskQuit));
    SetShown("BtnSleep", bInLobby);
    Find("BtnEnd").SetX(bInLobby ? QuitX : 0);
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
