// The title, where every start and restart begins. It checks whether the game can be played, asks what is missing
// (terms, server, account), and leads into the lobby; a player who is signed in gets there without a tap.
#pragma once

#include "core/AppTypes.h"
#include "engine/async/Task.h"
#include "tables/TableManager.h"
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

    // The title's routines belong to the session, so that a restart ends them.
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
    float m_shown = 0;         // how much of everything but the picture
    bool m_bChoosing = false;  // the sign-in buttons are shown
    bool m_bWebSignIn = false; // the world offers one
};

const Sprite* GetTitleLogo(); // the name of the game, in the player's language

} // namespace lantern
