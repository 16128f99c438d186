/*
 * Signs the player in on a web page in the browser. Authorize starts a WebServer, asks the
 * accounts for a page that fits its port, and opens it. Then it waits for two things in turn: the
 * browser's redirect, which brings a key, and the result that the accounts find for nonce and key.
 * The access token from that result stays in a file until RevokeConsent uses it up.
 */
#include "engine/services/WebSignIn.h"

#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"
#include "engine/device/Device.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/documents/AccountRegister.h"

#include <atomic>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr double SignInTimeout = 10 * 60; // seconds, as long as such pages stay valid
constexpr double PollInterval = 0.2;

// The browser's redirect from Apple's page to the game. Only the first one counts.
struct BrowserRedirect
{
    std::string key; // set before `hasArrived`
    std::atomic<bool> hasArrived = false;

    void Accept(WebForm form)
    {
        if (hasArrived)
            return;
        key = form["key"];
        // Storing the atomic flag last publishes the key: a thread that sees true also sees the
        // complete key.
        hasArrived = true;
    }
};

std::string Hash(std::string_view nonce)
{
    // The digest as hex digits can be part of a URL path, as Authorize needs it.
    return ToHex(Sha256(nonce));
}

void DeleteFile(const std::filesystem::path& file)
{
    std::error_code missing;
    std::filesystem::remove(file, missing);
}

} // namespace

WebSignIn::WebSignIn(DocumentStore& store, std::filesystem::path profileFolder)
    : m_store(store),
      m_accessFile(profileFolder / "access.key")
{
}

Task<std::string> WebSignIn::GetPage(std::string nonceHash, uint16_t port)
{
    const auto page = std::make_shared<std::string>();
    try {
        co_await m_store.UseAccounts([=](AccountRegister& accounts) { *page = accounts.GetWebPage(nonceHash, port); });
    } catch (const StoreError& error) { // unreachable: not offered
        LogProblem(error.what());
    }
    // Still empty after a StoreError, which IsOffered and Authorize take as no sign-in.
    co_return *page;
}

Task<WebSignInResult> WebSignIn::FindWebSignInResult(std::string proof)
{
    const auto result = std::make_shared<WebSignInResult>();
    try {
        co_await m_store.UseAccounts([=](AccountRegister& accounts) { *result = accounts.FindWebSignInResult(proof); });
    } catch (const StoreError& error) { // there may be an answer soon
        LogProblem(error.what());
    }
    // After an error this is a fresh result, like the one Authorize starts its loop with, so the
    // polling goes on.
    co_return *result;
}

Task<bool> WebSignIn::IsOffered()
{
    // Only asks whether there is a page at all, so an empty nonce and port 0 will do: no server
    // runs and no browser opens.
    const std::string page = co_await GetPage(Hash(""), 0);
    co_return !page.empty();
}

Task<std::optional<Credential>> WebSignIn::Authorize(std::string nonce, WebPage finalPage)
{
    // A cancellation of an earlier attempt must not end this one.
    m_isCancelled = false;
    // The page request gets only the hash; the nonce itself is first sent in the proof.
    const std::string nonceHash = Hash(nonce);
    const auto redirect = std::make_shared<BrowserRedirect>();
    const WebServer server({}, [=](const PageRequest& browser) {
        if (browser.path != "/" + nonceHash || !browser.form)
            return WebPage(); // not a request of this sign-in
        redirect->Accept(*browser.form);
        return finalPage;
    });
    // The server has to exist by now, because the page is made for its port.
    const std::string page = co_await GetPage(nonceHash, server.GetPort());
    if (page.empty())
        co_return std::nullopt;
    OpenLink(page);
    std::string proof;
    WebSignInResult result;
    const double end = Clock::Get().GetRealTime() + SignInTimeout;
    while (result.state == WebSignInResult::Waiting && !m_isCancelled && Clock::Get().GetRealTime() < end) {
        co_await DelayReal(PollInterval);
        // Until the redirect has come there is no key to ask with, so the accounts are left alone.
        if (!redirect->hasArrived)
            continue;
        if (redirect->key.empty())
            break; // refused
        proof = fmt::format("{} {}", nonce, redirect->key);
        result = co_await FindWebSignInResult(proof);
    }
    // Cancelling also counts if the result arrived during the last request. A refusal or a timeout
    // ends here too, as the state isn't Succeeded.
    if (result.state != WebSignInResult::Succeeded || m_isCancelled)
        co_return std::nullopt;
    ReplaceFile(m_accessFile, result.accessToken);
    co_return Credential{CredentialKind::Apple, proof};
}

Task<> WebSignIn::RevokeConsent()
{
    const std::string accessToken = ReadFile(m_accessFile).value_or("");
    // Without a stored token there is nothing to revoke, as after an earlier call.
    if (accessToken.empty())
        co_return;
    DeleteFile(m_accessFile);
    co_await m_store.UseAccounts([=](AccountRegister& accounts) { accounts.RevokeConsent(accessToken); });
}

} // namespace lantern
