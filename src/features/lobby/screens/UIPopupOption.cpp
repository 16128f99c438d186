#include "features/lobby/screens/UIPopupOption.h"

#include "cloud/CloudStoreService.h"
#include "core/constants/UnlockStages.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "engine/device/Device.h"
#include "engine/ui/Slider.h"
#include "features/events/RecommendGameList.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/UserStateFlags.h"
#include "tables/GameText.h"
#include "tables/QuestRows.h"
#include "tables/TableManager.h"
#include "ui/ExternalLinks.h"
#include "ui/GameManager.h"
#include "ui/ScreenClasses.h"
#include "ui/SignIn.h"
#include "ui/UIManager.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupOption);

namespace {

constexpr struct
{
    std::string_view name;
    float (GameOptions::*get)() const;
    void (GameOptions::*set)(float);
} Sliders[] = {
    {"BGM", &GameOptions::GetBgmVolume, &GameOptions::SetBgmVolume},
    {"FX", &GameOptions::GetFxVolume, &GameOptions::SetFxVolume},
    {"Shake", &GameOptions::GetShake, &GameOptions::SetShake},
    {"CameraZoom", &GameOptions::GetCameraZoom, &GameOptions::SetCameraZoom},
};

constexpr struct
{
    std::string_view name;
    bool (GameOptions::*get)() const;
    void (GameOptions::*set)(bool);
} Switches[] = {
    {"Noti", &GameOptions::GetNotification, &GameOptions::SetNotification},
    {"Damage", &GameOptions::GetShowDamage, &GameOptions::SetShowDamage},
    {"Buff", &GameOptions::GetShowBuff, &GameOptions::SetShowBuff},
    {"Battery", &GameOptions::GetBatterySaver, &GameOptions::SetBatterySaver},
};

constexpr std::pair<std::string_view, PopupId> Openers[] = {{"Language", PopupId::UIPopupLanguage},
                                                            {"InviteFriend", PopupId::UIPopupInviteFriend},
                                                            {"Delete", PopupId::UIPopupAccountDelete}};

TextId GetSignInName(LoginType type)
{
    switch (type) {
    case LoginType::GOOGLE:
        return TextId::SignInGoogle;
    case LoginType::APPLE:
    case LoginType::SIMPLE_APPLE:
        return TextId::SignInApple;
    default:
        return TextId::SignInGuest;
    }
}

bool IsLinked()
{
    return GetSignInName(Player().GetLoginType()) != TextId::SignInGuest;
}

} // namespace

void UIPopupOption::OnCreate()
{
    GameOptions& options = GameOptions::Instance();
    for (const auto& slider : Sliders)
        Find<Slider>(fmt::format("Tab1/Sound/{}/Slider", slider.name))
            .SetOnChange([&options, set = slider.set](float value) { (options.*set)(value); });
    for (const auto& toggle : Switches)
        Find(fmt::format("Tab1/Sound/{}/btnSwitch", toggle.name))
            .GetOrAddComponent<Button>()
            .SetOnClick([this, &options, &toggle] {
                (options.*toggle.set)(!(options.*toggle.get)());
                Refresh();
            });
    for (const auto& [name, screen] : Openers)
        Find(fmt::format("Tab1/Menu/{}/Btn", name)).GetOrAddComponent<Button>().SetOnClick([screen] {
            UIManager::Instance().OpenScreen(screen);
        });
    Bind("Tab1/Menu/Game/Btn", &UIPopupOption::OnClickGames);
    Find("Tab1/Menu/Community/Btn").GetOrAddComponent<Button>().SetOnClick(&OpenCommunity);
    Find("Tab1/Menu/Terms/Btn").GetOrAddComponent<Button>().SetOnClick(&OpenTerms);
    Bind("Tab1/Menu/Account/Btn", &UIPopupOption::OnClickAccount);
    Bind("Tab1/Text/TextPID", &UIPopupOption::OnClickPlayerId);
    Find("Tab1/BtnEmail").GetOrAddComponent<Button>().SetOnClick(&CopySupportMail);
    Bind("Tab1/Sound/Battery/Background", &UIPopupOption::ShowTooltip, true);
    Bind("Tab1/BtnSwitchTooltip", &UIPopupOption::ShowTooltip, false);
}

void UIPopupOption::OnClickGames()
{
    if (Player().RecommendGames().GetEntries().empty())
        ShowMessage(TextId::FeatureMaintenance);
    else
        UIManager::Instance().OpenScreen(PopupId::UIPopupRecommendGame);
}

void UIPopupOption::Reset()
{
    ShowTooltip(false);
    Refresh();
}

void UIPopupOption::Refresh()
{
    const GameOptions& options = GameOptions::Instance();
    for (const auto& slider : Sliders)
        Find<Slider>(fmt::format("Tab1/Sound/{}/Slider", slider.name)).SetValue((options.*slider.get)());
    for (const auto& toggle : Switches) {
        const bool bOn = (options.*toggle.get)();
        SetShown(fmt::format("Tab1/Sound/{}/btnSwitch/On", toggle.name), bOn);
        SetShown(fmt::format("Tab1/Sound/{}/btnSwitch/Off", toggle.name), !bOn);
    }
    SetShown("Tab1/Sound/Noti", CanNotify);

    const PlayerData& player = Player();
    SetText("Tab1/Text/TextPID", player.Profile().GetUserId());
    SetText("Tab1/TextServer", fmt::format("[{}] {}", GameUtil::GetServerName(player.GetServerType()),
                                           GetText(GetSignInName(player.GetLoginType()))));
    SetText("Tab1/Menu/Language/Btn/Text", GameOptions::GetLanguageName(options.GetLanguage()));
    SetText("Tab1/Menu/Account/Btn/Text", GetText(IsLinked() ? TextId::ButtonLogOut : TextId::ButtonLinkAccount));

    const std::int64_t best = player.Profile().GetStageBest();
    SetShown("Tab1/BtnEmail", HasSupportMail());
    SetShown("Tab1/Menu/Community", HasCommunity());
    SetShown("Tab1/Menu/Game", Tables().GetRecommendGameCount() > 0 && best >= Tables().GetRecommendGame(0).GetStage());
    SetShown("Tab1/Menu/Game/Btn/Noti", player.RecommendGames().HasReceivable());
    SetShown("Tab1/Menu/InviteFriend", best >= GameConstants::InviteFriendStage);
    SetShown("Tab1/Menu/InviteFriend/Btn/Noti", player.StateFlags().CanReceiveInviteReward());
}

void UIPopupOption::ShowTooltip(bool bShown)
{
    SetShown("Tab1/BtnSwitchTooltip", bShown);
}

void UIPopupOption::OnClickPlayerId()
{
    SetClipboard(Player().Profile().GetUserId());
    ShowMessage(TextId::PlayerIdCopied, 0.6);
}

// --- the account ---

void UIPopupOption::OnClickAccount()
{
    const bool bLinked = IsLinked();
    UIManager::Instance().ShowPopupYesNo(GetText(bLinked ? TextId::AskLogOut : TextId::AskLinkAccount),
                                         [this, bLinked] { bLinked ? LeaveAccount() : LinkAccount(); });
}

Task<> UIPopupOption::LeaveAccount()
{
    return GameManager::Instance().SaveAndReStart([] { SignIn::Instance().SignOut(); });
}

Task<> UIPopupOption::LinkAccount()
{
    co_await Cloud().SaveOrCancelAsync();
    co_await SignIn::Instance().ChangeGuestToGoogle();
}

} // namespace lantern
