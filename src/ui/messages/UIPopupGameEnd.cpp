#include "ui/messages/UIPopupGameEnd.h"

#include "core/TextId.h"
#include "ui/GameManager.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGameEnd);

namespace {
constexpr float BesideSleep = -243; // where the button stands that ends the game
} // namespace

void UIPopupGameEnd::OnCreate()
{
    Bind("BtnSleep", &UIPopupGameEnd::OnClickSleep);
    Bind("BtnEnd", &UIPopupGameEnd::OnClickEnd);
}

// At the title there is no battle that could go on while the screen sleeps.
void UIPopupGameEnd::OnShow()
{
    const bool bFights = UIManager::Instance().GetGameScene() == GameScene::LOBBY;
    SetText("Message", bFights ? GetText(TextId::AskQuitGame) : GetText(TextId::MenuQuit) + "?");
    SetShown("BtnSleep", bFights);
    Find("BtnEnd").SetX(bFights ? BesideSleep : 0);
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
