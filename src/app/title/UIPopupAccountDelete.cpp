#include "app/title/UIPopupAccountDelete.h"

#include "cloud/CloudStoreService.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/ui/InputField.h"
#include "features/guild/GuildWarService.h"
#include "player/PlayerProfile.h"
#include "ui/GameManager.h"
#include "ui/ScreenClasses.h"
#include "ui/SignIn.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupAccountDelete);

void UIPopupAccountDelete::OnCreate()
{
    Bind("YesNo/BtnYes", &UIPopupAccountDelete::OnClickYes);
    Bind("YesNo/BtnNo", &UIPopupAccountDelete::OnClickEsc);
}

void UIPopupAccountDelete::Reset()
{
    SetText("TextDesc2", GameUtil::Format(GetText(TextId::DeleteAccountHint), Player().Profile().GetNickName()));
    Find<InputField>("InputField").SetText("");
}

Task<> UIPopupAccountDelete::OnClickYes()
{
    UIManager& ui = UIManager::Instance();
    if (Find<InputField>("InputField").GetText() != Player().Profile().GetNickName())
        co_return ui.ShowPopupOK(GetText(TextId::NicknameNotAccepted));
    const auto ask = [this, &ui] {
        ui.ShowPopupYesNo(GetText(TextId::AskDeleteAccount), [this] { DeleteAsync().Forget(); });
    };
    co_await Cloud().Guild().LoadAsync();
    if (Player().GuildWar().IsMaster()) // the guild goes, too
        co_return ui.ShowPopupYesNo(GetText(TextId::AskDissolveGuild), ask);
    ask();
}

// Quits only after the account has been deleted. Guests stay signed in, because of their progress on other servers.
Task<> UIPopupAccountDelete::DeleteAsync()
{
    co_await Cloud().DeleteUserAsync();
    SignIn::Instance().ForgetLoginType(Player().GetLoginType());
    GameManager::Instance().Quit();
}

} // namespace lantern
