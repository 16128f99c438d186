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

constexpr double LongestWait = 10 * 60; // seconds, as long as such pages stay valid
constexpr double AskEvery = 0.2;

// The browser's return from Apple's page. Only the first one counts.
struct Visit
{
    std::string key; // for `isOver` and later
    std::atomic<bool> isOver = false;

    void Take(WebForm form)
    {
        if (isOver)
            return;
        key = form["key"];
        isOver = true;
    }
};

std::string Hash(std::string_view nonce)
{
    return ToHex(Sha256(nonce));
}

void Forget(const std::filesystem::path& file)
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

Task<std::string> WebSignIn::AskForPage(std::string nonceHash, uint16_t port)
{
    const auto page = std::make_shared<std::string>();
    try {
        co_await m_store.UseAccounts([=](AccountRegister& accounts) { *page = accounts.GetWebPage(nonceHash, port); });
    } catch (const StoreError& error) { // unreachable: not offered
        LogProblem(error.what());
    }
    co_return *page;
}

Task<WebConsent> WebSignIn::FindConsent(std::string proof)
{
    const auto consent = std::make_shared<WebConsent>();
    try {
        co_await m_store.UseAccounts([=](AccountRegister& accounts) { *consent = accounts.FindConsent(proof); });
    } catch (const StoreError& error) { // there may be an answer soon
        LogProblem(error.what());
    }
    co_return *consent;
}

Task<bool> WebSignIn::IsOffered()
{
    const std::string page = co_await AskForPage(Hash(""), 0);
    co_return !page.empty();
}

Task<std::optional<Credential>> WebSignIn::Authorize(std::string nonce, WebPage farewell)
{
    m_isCancelled = false;
    const std::string nonceHash = Hash(nonce);
    const auto visit = std::make_shared<Visit>();
    const WebServer server({}, [=](const PageRequest& browser) {
        if (browser.path != "/" + nonceHash || !browser.form)
            return WebPage(); // not a request of this sign-in
        visit->Take(*browser.form);
        return farewell;
    });
    const std::string page = co_await AskForPage(nonceHash, server.GetPort());
    if (page.empty())
        co_return std::nullopt;
    OpenLink(page);
    std::string proof;
    WebConsent consent;
    const double end = Clock::Get().GetRealTime() + LongestWait;
    while (consent.state == WebConsent::Waiting && !m_isCancelled && Clock::Get().GetRealTime() < end) {
        co_await DelayReal(AskEvery);
        if (!visit->isOver)
            continue;
        if (visit->key.empty())
            break; // refused
        proof = fmt::format("{} {}", nonce, visit->key);
        consent = co_await FindConsent(proof);
    }
    if (consent.state != WebConsent::Given || m_isCancelled)
        co_return std::nullopt;
    ReplaceFile(m_accessFile, consent.accessToken);
    co_return Credential{CredentialKind::Apple, proof};
}

Task<> WebSignIn::RevokeConsent()
{
    const std::string accessToken = ReadFile(m_accessFile).value_or("");
    if (accessToken.empty())
        co_return;
    Forget(m_accessFile);
    co_await m_store.UseAccounts([=](AccountRegister& accounts) { accounts.RevokeConsent(accessToken); });
}

} // namespace lantern
