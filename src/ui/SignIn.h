// Signs the player in and out, and links a guest account to one that can be recovered. The kind of sign-in and the
// server are kept on the device for the next start.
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
    void SignOut(); // of every service. A guest's account is lost with it

    // Links the guest account to that of the games platform. Ends at the title in any case.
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
