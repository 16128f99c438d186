// Signing in with an account of the web: the player says who he is on a page in the browser, and the world's service
// hears of it. Only a world that has such a service offers it.
//
//     if (co_await web.Authorize(nonce)) // the page is open meanwhile; see Cancel
//         co_await accounts.SignIn({CredentialKind::Apple, nonce});
#pragma once

#include "engine/async/Task.h"
#include "engine/documents/DocumentStore.h"

#include <filesystem>
#include <string>

namespace lantern {

class WebSignIn
{
public:
    WebSignIn(DocumentStore& store, std::filesystem::path profileFolder);

    Task<bool> IsOffered();

    // False when the player refuses or gives up, or when nobody answers. The page sees only the hash of the nonce.
    Task<bool> Authorize(std::string nonce);
    void Cancel() { m_isCancelled = true; }

    // Looks once at what came of a page that an earlier run had opened. Nobody is signed in by it.
    Task<> CheckEarlierPage();

    Task<> TakeBackConsent(); // once the player has signed out

private:
    Task<std::string> AskForPage(std::string nonceHash);
    Task<WebConsent> FindConsent(std::string nonce);

    DocumentStore& m_store;
    const std::filesystem::path m_nonceFile;  // while a page is open
    const std::filesystem::path m_accessFile; // the token with which the consent is taken back
    bool m_isCancelled = false;
};

} // namespace lantern
