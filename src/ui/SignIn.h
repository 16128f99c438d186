// The player's account: the roads into it, out of it, and from a guest's to one that can't be lost. Which road was
// taken, and to which server, is kept on the device; the next start takes it by itself.
#pragma once

#include "core/AppTypes.h"
#include "engine/async/Task.h"
#include "engine/services/Accounts.h"
#include "engine/services/WebSignIn.h"

#include <memory>
#include <optional>
#include <string>

namespace lantern {

class SignIn
{
public:
    static SignIn& Instance();

    // The user's id. What fails ends the flow: a box says so and leads back to the title.
    Task<std::string> SignInAsync(LoginType type);
    void SignOut(); // of every service. A guest's account is lost with it

    // Opens the guest's account with that of the games platform, too. Ends at the title in any case.
    Task<> ChangeGuestToGoogle();

    LoginType GetSavedLoginType() const;
    void SaveLoginType(LoginType type);
    ServerType GetSavedServer() const;
    void SaveServer(ServerType server);

    // Some worlds also offer a sign-in in the browser.
    Task<bool> InitSimpleApple();
    static std::string GenerateNonce(int length);

private:
    // None when the platform, or the player, refuses.
    Task<std::optional<Credential>> AskPlatform();
    Task<AccountResult> SignInByWeb(NetworkErrorKind& error);

    std::unique_ptr<WebSignIn> m_web;
};

} // namespace lantern
