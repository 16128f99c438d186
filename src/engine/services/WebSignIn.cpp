#include "engine/services/WebSignIn.h"

#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"
#include "engine/device/Device.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/documents/AccountRegister.h"

namespace lantern {

namespace {

constexpr double LongestWait = 10 * 60; // seconds, as long as such pages stay valid
constexpr double AskEvery = 0.5;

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
      m_nonceFile(profileFolder / "page.key"),
      m_accessFile(profileFolder / "access.key")
{
}

Task<std::string> WebSignIn::AskForPage(std::string nonceHash)
{
    const auto page = std::make_shared<std::string>();
    try {
        co_await m_store.UseAccounts([=](AccountRegister& accounts) { *page = accounts.GetWebPage(nonceHash); });
    } catch (const StoreError& error) { // who can't be asked offers none
        LogProblem(error.what());
    }
    co_return *page;
}

Task<WebConsent> WebSignIn::FindConsent(std::string nonce)
{
    const auto consent = std::make_shared<WebConsent>();
    try {
        co_await m_store.UseAccounts([=](AccountRegister& accounts) { *consent = accounts.FindConsent(nonce); });
    } catch (const StoreError& error) { // the answer may still come
        LogProblem(error.what());
    }
    co_return *consent;
}

Task<bool> WebSignIn::IsOffered()
{
    const std::string page = co_await AskForPage(Hash(""));
    co_return !page.empty();
}

Task<bool> WebSignIn::Authorize(std::string nonce)
{
    m_isCancelled = false;
    const std::string page = co_await AskForPage(Hash(nonce));
    if (page.empty())
        co_return false;
    ReplaceFile(m_nonceFile, nonce);
    OpenLink(page);
    WebConsent consent;
    const double end = Clock::Get().GetRealTime() + LongestWait;
    while (consent.state == WebConsent::Waiting && !m_isCancelled && Clock::Get().GetRealTime() < end) {
        co_await DelayReal(AskEvery);
        consent = co_await FindConsent(nonce);
    }
    Forget(m_nonceFile);
    if (consent.state != WebConsent::Given || m_isCancelled)
        co_return false;
    ReplaceFile(m_accessFile, consent.accessToken);
    co_return true;
}

Task<> WebSignIn::CheckEarlierPage()
{
    const std::string nonce = ReadFile(m_nonceFile).value_or("");
    if (nonce.empty())
        co_return;
    Forget(m_nonceFile);
    const WebConsent consent = co_await FindConsent(nonce);
    if (consent.state == WebConsent::Given)
        ReplaceFile(m_accessFile, consent.accessToken);
}

Task<> WebSignIn::TakeBackConsent()
{
    const std::string accessToken = ReadFile(m_accessFile).value_or("");
    if (accessToken.empty())
        co_return;
    Forget(m_accessFile);
    co_await m_store.UseAccounts([=](AccountRegister& accounts) { accounts.TakeBackConsent(accessToken); });
}

} // namespace lantern
