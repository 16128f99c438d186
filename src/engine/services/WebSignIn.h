// Sign-in with an external account in the browser (OAuth). The player consents on a page, which notifies the world's
// server. Then the browser is redirected to the game, at a port of localhost, with a key. The credential needs both, so
// a player who is tricked into answering an attacker's page doesn't sign the attacker in: the key stays on the player's
// machine. Only hosted worlds may offer it.
//
//     if (const auto credential = co_await web.Authorize(nonce, {"Title", "Back to the game!"})) // see Cancel
//         co_await accounts.SignIn(*credential);
#pragma once

#include "engine/async/Task.h"
#include "engine/documents/Credential.h"
#include "engine/documents/DocumentStore.h"
#include "engine/web/WebServer.h"

#include <filesystem>
#include <optional>
#include <string>

namespace lantern {

class WebSignIn
{
public:
    WebSignIn(DocumentStore& store, std::filesystem::path profileFolder);

    Task<bool> IsOffered();

    // None if the player refuses, cancels or doesn't answer in time. The page gets only the hash of the nonce. At the
    // end the browser shows `finalPage`.
    Task<std::optional<Credential>> Authorize(std::string nonce, WebPage finalPage);
    void Cancel() { m_isCancelled = true; }

    Task<> RevokeConsent(); // once the player has signed out

private:
    Task<std::string> GetPage(std::string nonceHash, uint16_t port);
    Task<WebSignInResult> FindWebSignInResult(std::string proof);

    DocumentStore& m_store;
    const std::filesystem::path m_accessFile; // the token that revokes the consent
    bool m_isCancelled = false;
};

} // namespace lantern
