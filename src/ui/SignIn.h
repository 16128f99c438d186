// Signs the player in and out, and links a guest account to one that can be recovered. The sign-in
// method and the server are kept on the device for the next start.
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

    // Returns the user's id. A failure cancels the flow, and a message leads back to the title.
    Task<std::string> SignInAsync(LoginType type);
    void SignOut(); // a guest account is lost with it

    // Links the guest account to one of the games platform, so that it can be recovered. Then returns to the title.
    Task<> ChangeGuestToGoogle();

    LoginType GetSavedLoginType() const;
    void SaveLoginType(LoginType type);
    // The next start asks how to sign in, except after a guest: the title doesn't offer that, so the account would be
    // lost.
    void ForgetLoginType(LoginType current);
    ServerType GetSavedServer() const;
    void SaveServer(ServerType server);

    // Whether the title offers a sign-in in the browser.
    Task<bool> InitSimpleApple();
    static std::string GenerateNonce(int length);

private:
    // None if the platform or the player refuses.
    Task<std::optional<Credential>> SignInToPlatform();
    Task<AccountResult> SignInByWeb(NetworkErrorKind& error);

    std::unique_ptr<WebSignIn> m_web;
};

} // namespace lantern
