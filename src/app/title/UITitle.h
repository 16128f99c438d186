// The title screen, where every start and restart begins. It checks the connection, the version and maintenance, asks
// for the terms, the server and a sign-in if needed, and loads the player into the lobby.
#pragma once

#include "core/AppTypes.h"
#include "engine/async/Task.h"
#include "tables/GameText.h"
#include "ui/MainScreen.h"

namespace lantern {

struct Sprite;

class UITitle : public MainScreen
{
public:
    void OnCreate() override;
    void Reset() override;
    void OnUpdate() override;
    bool CheckEscKey() override { return m_bChoosing; }

    void SetState(TextId state);
    void SetServerSelect(ServerType server);

    // Its tasks belong to the session, so that a restart cancels them.
    TaskScope GetTaskScope() const { return Scheduler::Get().Session(); }

private:
    Task<> RunTitleFlow();
    Task<> EnterGame(LoginType type);
    void ShowSignInButtons(bool bShown);
    void RefreshServerText();

    void OnClickGoogle() { EnterGame(LoginType::GOOGLE).Forget(); }
    void OnClickSimpleApple() { EnterGame(LoginType::SIMPLE_APPLE).Forget(); }
    void OnClickGuest();
    void OpenServerPopup();
    void OpenLanguagePopup();
    void AskChangeWorld();
    void CopyUserId();

    ServerType m_eServerType = ServerType::NONE;
    float m_opacity = 0;       // of everything but the picture
    bool m_bChoosing = false;  // the sign-in buttons are shown
    bool m_bWebSignIn = false; // the world offers it
};

const Sprite* GetTitleLogo(); // the name of the game, in the player's language

} // namespace lantern
