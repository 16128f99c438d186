// Lifecycle of the game: initializes all services in order, updates them each frame, switches between title and lobby,
// and ends sessions.
//
//     GameManager::Instance().ReStart();                                       // to the title, at once
//     GameManager::Instance().RestartWithMessage(NetworkErrorKind::DBSetUser); // after a message
#pragma once

#include "core/AppTypes.h"
#include "engine/async/Task.h"
#include "engine/device/Clock.h"

#include <functional>
#include <string>

namespace lantern {

class BattleHost;
class CloudHost;
struct ConfirmButton;

class GameManager
{
public:
    static GameManager& Instance();

    // Called once, before anything is shown.
    void Init(CloudHost& host, BattleHost& battle);

    void ChangeGameScene(GameScene scene);
    GameScene GetGameScene() const { return m_eGameScene; }

    void Tick(); // each frame, before the screens
    // The application goes to the background or comes back. After more than an hour, the player has to restart it.
    void OnPause(bool bPaused);

    // Ends the session and returns to the title. Tables are reloaded, because the language may have changed.
    void ReStart();
    // Saves everything, applies `change`, such as another language, and restarts.
    Task<> SaveAndReStart(std::function<void()> change = [] {});
    // Ends the session with a message that leads to the title. It names the error unless that is NONE.
    void RestartWithMessage(NetworkErrorKind error);
    // Ends the session with a message that offers to quit or to do something else.
    void RestartWithChoice(const std::string& text, ConfirmButton alternative);
    // Ends the session with a message whose button closes the game.
    void CloseGame(const std::string& text);

    // Saves, for a few seconds at most, and closes the application. If that fails, the player is asked first. A second
    // call quits at once.
    void SaveAndQuit();
    void Quit();

private:
    void EndSession();
    Task<> SaveAndQuitAsync();
    Task<> SaveAndCloseAsync(); // after a long absence

    GameScene m_eGameScene = GameScene::NONE;
    UtcTime m_pauseTime;
    double m_resumeDelay = 0;    // seconds after a pause without ticks of the player and the cloud
    bool m_bAwayTooLong = false; // the session ends, and the next start rewards the time since the pause
    bool m_bQuitting = false;
};

} // namespace lantern
