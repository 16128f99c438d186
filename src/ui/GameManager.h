// Lifecycle of the game: initializes all services in order, updates them each frame, switches between title and lobby,
// and ends sessions.
//
//     GameManager::Instance().ReStart();                                       // to the title, at once
//     GameManager::Instance().RestartWithMessage(NetworkErrorKind::DBSetUser); // the player is told first
#pragma once

#include "core/AppTypes.h"
#include "engine/async/Task.h"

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
    // The application goes to the background or comes back. After more than an hour there it has to be restarted.
    void OnPause(bool bPaused);

    // Ends the session and begins again at the title. Tables are reloaded, because the language may have changed.
    void ReStart();
    // Saves everything, applies `change`, such as another language, and restarts.
    Task<> SaveAndReStart(std::function<void()> change = [] {});
    // Ends the session, and says why in a box that leads to the title. NONE: without a reason.
    void RestartWithMessage(NetworkErrorKind error);
    // Ends the session. The player may quit, or go on in the way that the box offers.
    void RestartWithChoice(const std::string& text, ConfirmButton goOn);
    // Ends the session with a message whose button closes the game.
    void CloseGame(const std::string& text);

    // Saves, for a few seconds at most, and closes the application. If that fails, the player is asked first. A second
    // call quits at once.
    void SaveAndQuit();
    void Quit();

private:
    void EndSession();
    Task<> SaveAndQuitAsync();

    GameScene m_eGameScene = GameScene::NONE;
    double m_pauseTime = 0;
    double m_resumeDelay = 0; // after a pause: until then nothing is saved
    bool m_bQuitting = false;
};

} // namespace lantern
