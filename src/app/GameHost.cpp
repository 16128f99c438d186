#include "app/GameHost.h"

#include "app/title/UITitle.h"
#include "app/title/WorldChoice.h"
#include "battle/BattleModeManager.h"
#include "battle/PlayerStats.h"
#include "cloud/CloudStoreService.h"
#include "core/constants/Assets.h"
#include "core/Edition.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/device/Device.h"
#include "engine/device/Paths.h"
#include "engine/ui/KeyInput.h"
#include "engine/ui/PointerInput.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/lobby/screens/UILobby.h"
#include "features/shop/screens/AdmobManager.h"
#include "features/shop/screens/PurchaseManager.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "ui/GameManager.h"
#include "ui/messages/UIPopupConfirm.h"
#include "ui/ObjectManager.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"
#include "ui/WorldErrors.h"

namespace lantern {

namespace {

UIManager& UI()
{
    return UIManager::Instance();
}

UILobby* FindLobby()
{
    return dynamic_cast<UILobby*>(UI().GetLobby());
}

bool IsDialogueOpen()
{
    return UI().GetOpenPopup(PopupId::UIPopupGuide) || UI().GetOpenPopup(PopupId::UIPopupStory);
}

} // namespace

// --- the screen ---

void GameHost::ShowMessageSystem(std::string text, double seconds)
{
    UI().ShowMessageSystem(text, seconds);
}

void GameHost::ShowMessageGM(std::string text, double seconds)
{
    UI().ShowMessageGM(text, seconds);
}

void GameHost::ShowPopupOK(std::string text)
{
    UI().ShowPopupOK(text);
}

void GameHost::ShowPopupBuyComplete(RewardList rewards)
{
    UI().ShowPopupBuyComplete(std::move(rewards));
}

void GameHost::ShowQuitMessage(std::string text)
{
    GameManager::Instance().CloseGame(text);
}

void GameHost::OpenScreen(PopupId screen)
{
    UI().QueueScreen(screen);
}

void GameHost::RefreshScreen(PopupId screen)
{
    UI().RefreshScreen(screen);
}

void GameHost::RefreshLobby(LobbyPart part)
{
    if (UILobby* lobby = FindLobby(); lobby && lobby->IsActive())
        lobby->Refresh(part);
}

void GameHost::RefreshDots()
{
    if (UILobby* lobby = FindLobby(); lobby && lobby->IsActive())
        lobby->RefreshDots();
}

void GameHost::PlaySound(SoundId sound)
{
    SoundService::Instance().PlaySound(sound);
}

Task<bool> GameHost::ShowAdvertAsync()
{
    return AdmobManager::Instance().ShowAsync();
}

// --- the party in battle ---

void GameHost::RecalcStats()
{
    BattleModeManager::Get().GetTeam(TeamSide::PLAYER).RecalcStats();
}

void GameHost::RespawnTeam()
{
    if (BattleModeManager::Get().RespawnParty())
        ShowPopupOK(GetText(TextId::LeftBossFight));
}

std::vector<ArenaUserCharEntry> GameHost::GetTeam(std::optional<int> globalArenaDeck)
{
    return MakeArenaTeam(Player(), globalArenaDeck);
}

// --- the session ---

void GameHost::ShowBlockNetwork(bool bShow, NetworkOpKind kind)
{
    constexpr int Moment = 5;
    UI().ShowBlockNetwork(bShow, kind, false, Cloud().Requests().IsOutageShown() ? Moment : Paths::Get().worldTimeout);
}

void GameHost::ClosePopupOK(const std::string& text)
{
    if (auto* box = Opened<UIPopupConfirm>(); box && box->ShowsText(text))
        box->Close();
}

// Waits until the player has been idle for a moment: in no match, with no message or dialogue to close, not typing or
// touching anything.
Task<> GameHost::AwaitIdlePlayerAsync()
{
    constexpr double Moment = 1;
    for (double rest = 0; rest < Moment; rest += Clock::Get().GetUnscaledDelta()) {
        co_await NextFrame();
        if (BattleModeManager::Get().IsInDungeon() || UI().IsBlocked() || PointerInput::Get().GetTouch() ||
            KeyInput::Get().GetFocusedField() || UI().IsMessageOpen() || IsDialogueOpen())
            rest = 0;
    }
}

void GameHost::RestartWithMessage(NetworkErrorKind error)
{
    GameManager::Instance().RestartWithMessage(error);
}

bool GameHost::ShowFixableError(const std::exception& error, bool bPlaying)
{
    return ShowWorldError(error, bPlaying);
}

void GameHost::ShowPopupVersionUpdate(std::string text)
{
    if (!GameConstants::StorePageUrl.empty())
        return UI().ShowPopupVersionUpdate(text, [] { OpenLink(GameConstants::StorePageUrl); });
    // A button that leads nowhere would hold the player here.
    if (Paths::Get().worldAddress.empty())
        return ShowQuitMessage(text);
    GameManager::Instance().RestartWithChoice(text + "\n" + WorldChoice::GetQuestion(),
                                              {TextId::OwnWorld, WorldChoice::Switch});
}

void GameHost::ShowPopupBlockUser()
{
    ObjectManager::Instance().LoadUI(GameConstants::ResPathUIPopup, "UIPopupBlockUser");
}

void GameHost::SetStartText()
{
    if (auto* title = dynamic_cast<UITitle*>(UI().GetTitle()))
        title->SetState(TextId::LightingLanterns);
}

void GameHost::EnterLobby()
{
    BattleModeManager::Get().Reset();
    BattleModeManager::Get().ReturnToLobby(); // the lobby shows the party at once
    GameManager::Instance().ChangeGameScene(GameScene::LOBBY);
}

void GameHost::StartPurchases()
{
    PurchaseManager::Instance().Init();
}

} // namespace lantern
