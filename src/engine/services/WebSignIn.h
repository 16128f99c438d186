// Sign-in with an external account, in the browser (OAuth). The player consents on a page, which tells the world's
// server. Then the browser returns to the game, at a port of localhost, and brings a key. The credential needs both, so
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

    // None when the player refuses, cancels or doesn't answer in time. The page sees only the hash of the nonce. The
    // browser ends at `farewell`.
    Task<std::optional<Credential>> Authorize(std::string nonce, WebPage farewell);
    void Cancel() { m_isCancelled = true; }

    Task<> RevokeConsent(); // once the player has signed out

private:
    Task<std::string> AskForPage(std::string nonceHash, uint16_t port);
    Task<WebConsent> FindConsent(std::string proof);

    DocumentStore& m_store;
    const std::filesystem::path m_accessFile; // the token that revokes the consent
    bool m_isCancelled = false;
};

} // namespace lantern
