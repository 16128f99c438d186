// The spine of the game: makes all services in their order, knows whether the title or the lobby stands, lets
// everything run each frame, and leads back to the title when a session ends.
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

    // Called once, with those who answer the records, the cloud store and the battle. No scene stands yet.
    void Init(CloudHost& host, BattleHost& battle);

    void ChangeGameScene(GameScene scene);
    GameScene GetGameScene() const { return m_eGameScene; }

    void Tick(); // each frame, before the screens
    // The application goes to the background or comes back. After more than an hour there it has to be started anew.
    void OnPause(bool bPaused);

    // Ends the session and begins again at the title. Tables are read anew: the language may be another one.
    void ReStart();
    // The same by the player's own wish: everything is saved first. `change` is what he wants to be different then.
    Task<> SaveAndReStart(std::function<void()> change = [] {});
    // Ends the session, and says why in a box that leads to the title. NONE: without a reason.
    void RestartWithMessage(NetworkErrorKind error);
    // Ends the session. The player may quit, or go on in the way that the box offers.
    void RestartWithChoice(const std::string& text, ConfirmButton goOn);
    // Ends the session. All that is left is a box whose button closes the game.
    void CloseGame(const std::string& text);

    // Saves, for a few seconds at most, and closes the application. What can't be saved is told first. Who asks again
    // meanwhile doesn't want to wait.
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
