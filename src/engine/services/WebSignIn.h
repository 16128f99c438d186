// Signing in with an account of the web: the player says who he is on a page in the browser, and the world's service
// hears of it. Then the browser comes to the game itself, which waits for it on their machine: the service's word
// counts only together with what the browser brings. Whoever is talked into answering the page of somebody else's game
// has no such game waiting, and so signs nobody in. Only a world that has such a service offers it.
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

    // None when the player refuses or gives up, or when nobody answers. The page sees only the hash of the nonce. The
    // browser ends at `farewell`.
    Task<std::optional<Credential>> Authorize(std::string nonce, WebPage farewell);
    void Cancel() { m_isCancelled = true; }

    Task<> RevokeConsent(); // once the player has signed out

private:
    Task<std::string> AskForPage(std::string nonceHash, uint16_t port);
    Task<WebConsent> FindConsent(std::string proof);

    DocumentStore& m_store;
    const std::filesystem::path m_accessFile; // the token with which the consent is taken back
    bool m_isCancelled = false;
};

} // namespace lantern
