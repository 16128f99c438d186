#include "app/title/UITitle.h"

#include "app/title/TitlePicture.h"
#include "app/title/UIPopupLanguage.h"
#include "app/title/UIPopupServer.h"
#include "app/title/UIPopupServerMaintenance.h"
#include "app/title/UIPopupTerms.h"
#include "app/title/WorldChoice.h"
#include "cloud/CloudStoreService.h"
#include "core/GameNumber.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "core/TimeManager.h"
#include "core/Version.h"
#include "engine/device/Device.h"
#include "features/shop/screens/GDPRScript.h"
#include "player/PlayerProfile.h"
#include "player/ServerConfig.h"
#include "tables/GameText.h"
#include "ui/GameManager.h"
#include "ui/messages/UIPopupConfirm.h"
#include "ui/ScreenClasses.h"
#include "ui/SignIn.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UITitle);

namespace {

constexpr double TrustedTimeTimeout = 20;
constexpr double FadeSeconds = 0.2;

ServerType FindServerOfLanguage()
{
    switch (GameOptions::Instance().GetLanguage()) {
    case LanguageType::CHI:
    case LanguageType::CHI_SIM:
        return ServerType::TAI2;
    case LanguageType::KOR:
        return ServerType::KOR2;
    case LanguageType::JAP:
        return ServerType::JAP2;
    default:
        return ServerType::GLO2;
    }
}

// Daily resets need a trusted time. False after a timeout.
Task<bool> WaitForTrustedTime()
{
    const double end = Clock::Get().GetRealTime() + TrustedTimeTimeout;
    while (!TimeManager::Instance().IsTimeKnown() && Clock::Get().GetRealTime() < end)
        co_await NextFrame();
    co_return TimeManager::Instance().IsTimeKnown();
}

} // namespace

const Sprite* GetTitleLogo()
{
    const LanguageType language = GameOptions::Instance().GetLanguage();
    return GetSprite(
        fmt::format("Title{}", EnumName(language <= LanguageType::CHI_SIM ? language : LanguageType::ENG)));
}

void UITitle::OnCreate()
{
    Find("Picture").AddComponent<TitlePicture>();
    Bind("BtnGoogle", &UITitle::OnClickGoogle);
    Bind("BtnSimpleApple", &UITitle::OnClickSimpleApple);
    Bind("BtnGuest", &UITitle::OnClickGuest);
    Bind("BtnPID", &UITitle::CopyUserId);
    Bind("BtnServer", &UITitle::OpenServerPopup);
    Bind("BtnLanguage", &UITitle::OpenLanguagePopup);
    Bind("BtnWorld", &UITitle::AskChangeWorld);
}

void UITitle::Reset()
{
    m_opacity = 0;
    m_eServerType = SignIn::Instance().GetSavedServer();
    ShowSignInButtons(false);
    SetState(TextId::Connecting);
    Find<Image>("RootTop2/Title").SetSprite(GetTitleLogo());
    SetText("BtnGuest/Text", GetText(TextId::ButtonPlayAsGuest));
    SetText("BtnPID/TextVersion", fmt::format("ver {}", ApplicationVersion));
    SetText("BtnLanguage/Text", GameOptions::GetLanguageName(GameOptions::Instance().GetLanguage()));
    SetShown("BtnWorld", WorldChoice::HasShared());
    SetText("BtnWorld/Text", WorldChoice::GetName());
    RefreshServerText();
    RunTitleFlow().Forget();
}

// Hides everything but the picture behind other screens.
void UITitle::OnUpdate()
{
    const auto step = static_cast<float>(Clock::Get().GetUnscaledDelta() / FadeSeconds);
    m_opacity = std::clamp(m_opacity + (UIManager::Instance().GetPopupCount() > 0 ? -step : step), 0.0f, 1.0f);
    for (const auto& child : GetObject().GetChildren())
        if (child->GetName() != "Picture" && child->GetName() != "Foot")
            child->SetOpacity(m_opacity);
}

Task<> UITitle::RunTitleFlow()
{
    if (!IsInternetReachable())
        co_return GameManager::Instance().RestartWithMessage(NetworkErrorKind::No_Internet_Connection);
    if (!co_await WaitForTrustedTime())
        co_return GameManager::Instance().RestartWithMessage(NetworkErrorKind::ServerTimeFail);
    if (const std::string fault = co_await WorldChoice::CheckWorldAvailable(); !fault.empty()) {
        // The message may return before a player can tap the button that changes the world.
        Open<UIPopupConfirm>(fault + "\n" + WorldChoice::GetQuestion(),
                             ConfirmButton{TextId::OwnWorld, WorldChoice::Switch},
                             ConfirmButton{TextId::ButtonTryAgain, [] { GameManager::Instance().ReStart(); }});
        co_return;
    }
    SetState(TextId::CheckingVersion);
    co_await Cloud().CheckVersionAsync();
    if (!GameOptions::Instance().IsTerms()) {
        Open<UIPopupTerms>(); // restarts this flow
        co_return;
    }
    if (Player().ServerConfig().IsClosed(ServerConfigKind::ServerMaintenance)) {
        Open<UIPopupServerMaintenance>();
        co_return;
    }
    SetState(TextId::PleaseSignIn);
    m_bWebSignIn = co_await SignIn::Instance().InitSimpleApple();
    const LoginType known = SignIn::Instance().GetSavedLoginType();
    if (m_eServerType == ServerType::NONE) {
        m_eServerType = FindServerOfLanguage();
        RefreshServerText();
        OpenServerPopup();
    }
    // While the server answered, the player may have opened the list of servers or languages.
    while (known != LoginType::NONE && UIManager::Instance().GetPopupCount() > 0)
        co_await NextFrame();
    GetObject().GetOrAddComponent<GDPRScript>(); // its question opens above
    if (known == LoginType::NONE || known == LoginType::APPLE)
        ShowSignInButtons(true);
    else
        co_await EnterGame(known);
}

Task<> UITitle::EnterGame(LoginType type)
{
    ShowSignInButtons(false);
    SetState(type == LoginType::GUEST          ? TextId::SigningInAsGuest
             : type == LoginType::SIMPLE_APPLE ? TextId::SigningInWithApple
                                               : TextId::SigningIn);
    const std::string userId = co_await SignIn::Instance().SignInAsync(type);
    SignIn::Instance().SaveServer(m_eServerType);
    SetState(TextId::LoadingJourney);
    co_await Cloud().LoadPlayerAsync(userId, type, m_eServerType);
}

void UITitle::SetState(TextId state)
{
    SetText("TextState/Text", GetText(state));
}

// New guest accounts aren't offered, since they are lost with the device. Existing ones still work.
void UITitle::ShowSignInButtons(bool bShown)
{
    m_bChoosing = bShown;
    SetShown("BtnGoogle", bShown);
    SetShown("BtnSimpleApple", bShown && m_bWebSignIn);
    SetShown("BtnApple", false);
    SetShown("BtnGuest", false);
    // Centred, unless the other button is beside it.
    Find("BtnGoogle").SetX(m_bWebSignIn ? -Find("BtnSimpleApple").GetPosition().x : 0);
}

void UITitle::OnClickGuest()
{
    UIManager::Instance().ShowPopupYesNo(GetText(TextId::AskPlayAsGuest),
                                         [this] { EnterGame(LoginType::GUEST).Forget(); });
}

// --- server, language, world, player id ---

void UITitle::SetServerSelect(ServerType server)
{
    m_eServerType = server;
    SignIn::Instance().SaveServer(server);
    RefreshServerText();
}

void UITitle::RefreshServerText()
{
    SetText("BtnServer/Text", GameUtil::GetServerName(m_eServerType));
}

void UITitle::OpenServerPopup()
{
    Open<UIPopupServer>(m_eServerType == ServerType::NONE ? FindServerOfLanguage() : m_eServerType);
}

void UITitle::OpenLanguagePopup()
{
    Open<UIPopupLanguage>();
}

void UITitle::AskChangeWorld()
{
    UIManager::Instance().ShowPopupYesNo(WorldChoice::GetQuestion(), WorldChoice::Switch);
}

void UITitle::CopyUserId()
{
    const std::string& userId = Player().Profile().GetUserId();
    if (userId.empty())
        return;
    SetClipboard(userId);
    ShowMessage(TextId::PlayerIdCopied, 0.6);
}

} // namespace lantern
