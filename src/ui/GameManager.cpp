#include "ui/GameManager.h"

#include "battle/BattleModeManager.h"
#include "cloud/CloudStoreService.h"
#include "core/Edition.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "core/TimeManager.h"
#include "engine/app/Application.h"
#include "engine/device/Clock.h"
#include "engine/device/Log.h"
#include "player/PlayerData.h"
#include "tables/TableManager.h"
#include "ui/ConnectNetworkManager.h"
#include "ui/messages/UIPopupConfirm.h"
#include "ui/ObjectManager.h"
#include "ui/SoundService.h"
#include "ui/UIManager.h"
#include "ui/WidgetSetup.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <utility>

namespace lantern {

namespace {

constexpr double ResumeDelay = 3;
constexpr std::chrono::hours SessionTimeout{1};
constexpr double SaveTimeout = 4;        // when the window is closed
constexpr double ResumeSaveTimeout = 30; // a connection that broke meanwhile is noticed within 15 s

// False when saving fails.
Task<bool> SaveEverything()
{
    try {
        co_await Cloud().SaveOrCancelAsync(false);
    } catch (const TaskCancelled&) {
        co_return false;
    }
    co_return true;
}

// False also if that takes longer; it then goes on.
Task<bool> SaveWithin(double seconds)
{
    const NetworkWait wait(NetworkOpKind::SetUser);
    const std::optional<bool> bSaved = co_await WithTimeout(SaveEverything(), seconds);
    co_return bSaved.value_or(false);
}

std::string GetUnsavedQuestion()
{
    const int minutes = std::max(1, static_cast<int>(Cloud().Saves().GetUnsavedSeconds() / 60));
    return GameUtil::Format(GetText(TextId::AskQuitUnsaved), minutes);
}

// Whether everything is saved before the player answers this question: on a slow connection it only takes longer.
Task<bool> SaveWhileAsking(std::string question)
{
    if (!co_await SaveEverything())
        co_return false;
    const auto* box = Opened<UIPopupConfirm>();
    co_return box != nullptr && box->ShowsText(question);
}

} // namespace

GameManager& GameManager::Instance()
{
    static GameManager manager;
    return manager;
}

void GameManager::Init(CloudHost& host, BattleHost& battle)
{
    m_bAwayTooLong = m_bQuitting = false; // tests begin several games
    LoadEdition();
    TimeManager::Instance().Init();
    GameOptions::Instance().Init();
    Tables().Load(GameOptions::Instance().GetLanguage());
    SetUpWidgets();
    UIManager::Instance().Init();
    UIManager::Instance().SetTimeoutHandler([](const std::string& detail) {
        LogProblem("Requests timed out", detail);
        Cloud().Requests().HandleTimeout();
    });
    BattleModeManager::Get().SetHost(&battle);
    Cloud().Init(host);
    ConnectNetworkManager::Instance().ReStart();
    Application::Get().SetCloseHandler([this] { SaveAndQuit(); });
}

void GameManager::ChangeGameScene(GameScene scene)
{
    m_eGameScene = scene;
    UIManager::Instance().ChangeGameScene(scene);
    ObjectManager::Instance().ChangeGameScene();
}

// --- frames ---

void GameManager::Tick()
{
    const Clock& clock = Clock::Get();
    m_resumeDelay = std::max(0.0, m_resumeDelay - clock.GetDelta());
    SoundService::Instance().Tick();
    // The offline reward has to be taken first.
    if (!Player().IsLoaded() || m_bAwayTooLong || UIManager::Instance().GetOpenPopup(PopupId::UIPopupOfflineReward))
        return;
    if (m_resumeDelay <= 0) {
        Player().Tick();
        Cloud().Tick();
    }
    BattleModeManager::Get().Tick(clock.GetDelta(), clock.GetUnscaledDelta());
}

void GameManager::OnPause(bool bPaused)
{
    const UtcTime now = Clock::Get().GetUtcNow();
    if (bPaused) {
        if (m_resumeDelay <= 0) // else a machine that woke for a moment sleeps on
            m_pauseTime = now;
        m_resumeDelay = ResumeDelay;
        if (Player().IsLoaded()) // the game may be ended while it is in the background
            Cloud().SaveAsync(false).Forget();
    } else if (now - m_pauseTime > SessionTimeout) {
        m_bAwayTooLong = true;
        // Otherwise the last save would end the absence that the next start rewards.
        Player().StartOfflineTime(GameUtil::GetServerTimeSeconds(m_pauseTime));
        SaveAndCloseAsync().Forget();
    }
}

// A machine that was suspended couldn't save before, and its network may not be back yet.
Task<> GameManager::SaveAndCloseAsync()
{
    co_await NextFrame(); // timers still count from the time before the absence
    if (Player().IsLoaded() && !co_await SaveWithin(ResumeSaveTimeout)) {
        const std::string question = GetUnsavedQuestion();
        Open<UIPopupConfirm>(question, ConfirmButton{TextId::ButtonQuit, [this] { Quit(); }},
                             ConfirmButton{TextId::ButtonTryAgain, [this] { SaveAndCloseAsync().Forget(); }});
        if (!co_await SaveWhileAsking(question))
            co_return;
    }
    CloseGame(GetText(TextId::AwayTooLong) + "\n" + std::string(EnumName(NetworkErrorKind::SessionExpires)));
}

// --- the end of a session ---

void GameManager::EndSession()
{
    m_bAwayTooLong = false;
    m_bQuitting = false;
    GameOptions::Instance().SetSleep(false);
    Cloud().Reset();
    ConnectNetworkManager::Instance().ReStart();
    UIManager::Instance().ShowBlockNetwork(false, NetworkOpKind::ReStart, true);
}

void GameManager::ReStart()
{
    EndSession();
    BattleModeManager::Get().Reset();
    TimeManager::Instance().Init();
    Tables().Load(GameOptions::Instance().GetLanguage());
    UIManager::Instance().Init(); // the next player must not find what this one has left in screens
    ChangeGameScene(GameScene::TITLE);
}

Task<> GameManager::SaveAndReStart(std::function<void()> change)
{
    if (Player().IsLoaded())
        co_await Cloud().SaveOrCancelAsync();
    change();
    ReStart();
}

void GameManager::RestartWithMessage(NetworkErrorKind error)
{
    const bool bSignedOut = error == NetworkErrorKind::SessionExpires;
    std::string text = GetText(bSignedOut ? TextId::SignedOut : TextId::GameMustRestart);
    if (!bSignedOut && error != NetworkErrorKind::NONE)
        text += "\n" + std::string(EnumName(error));
    if (m_eGameScene == GameScene::TITLE) // the error may repeat, so offer to quit
        return RestartWithChoice(text, {TextId::ButtonTryAgain, [this] { ReStart(); }});
    EndSession();
    UIManager::Instance().ShowPopupOK(text, [this] { ReStart(); });
}

void GameManager::RestartWithChoice(const std::string& text, ConfirmButton alternative)
{
    EndSession();
    Open<UIPopupConfirm>(text, std::move(alternative), ConfirmButton{TextId::ButtonQuit, [this] { Quit(); }});
}

void GameManager::CloseGame(const std::string& text)
{
    const bool bQuitting = m_bQuitting; // EndSession cancels that
    EndSession();
    if (bQuitting)
        return Quit();
    UIManager::Instance().ShowPopupOK(text, [this] { Quit(); });
}

// --- quitting ---

void GameManager::SaveAndQuit()
{
    if (std::exchange(m_bQuitting, true) || !Player().IsLoaded())
        return Quit();
    SaveAndQuitAsync().Forget();
}

Task<> GameManager::SaveAndQuitAsync()
{
    if (!co_await SaveWithin(SaveTimeout)) {
        m_bQuitting = false;
        const std::string question = GetUnsavedQuestion();
        UIManager::Instance().ShowPopupYesNo(question, [this] { Quit(); });
        if (!co_await SaveWhileAsking(question))
            co_return;
    }
    Quit();
}

void GameManager::Quit()
{
    Application::Get().Quit();
}

} // namespace lantern
