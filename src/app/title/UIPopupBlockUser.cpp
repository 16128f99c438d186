#include "app/title/UIPopupBlockUser.h"

#include "core/TextId.h"
#include "engine/device/Device.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "ui/ExternalLinks.h"
#include "ui/GameManager.h"
#include "ui/ScreenClasses.h"
#include "ui/SignIn.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupBlockUser);

void UIPopupBlockUser::OnCreate()
{
    Bind("BtnPID", &UIPopupBlockUser::OnClickPlayerId);
    Find("BtnEmail").GetOrAddComponent<Button>().SetOnClick(&CopySupportMail);
    Bind("BtnOK", &UIPopupBlockUser::OnClickOk);
}

void UIPopupBlockUser::OnShow()
{
    SetShown("BtnEmail", HasSupportMail());
    if (!HasSupportMail())
        Find("BtnPID").SetX(0);
    SetText("TextPID", "PID: " + Player().Profile().GetUserId());
}

void UIPopupBlockUser::OnClickPlayerId()
{
    SetClipboard(Player().Profile().GetUserId());
    ShowMessage(TextId::PlayerIdCopied, 0.6);
}

// Another account can be chosen at the next start.
void UIPopupBlockUser::OnClickOk()
{
    SignIn::Instance().ForgetLoginType(Player().GetLoginType());
    GameManager::Instance().Quit();
}

} // namespace lantern
