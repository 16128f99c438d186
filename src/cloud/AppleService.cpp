#include "cloud/AppleService.h"

#include "core/AppleTokenVerifier.h"
#include "core/TextCodec.h"
#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/documents/StoreError.h"
#include "engine/web/WebServer.h"
#include "net/RateLimiter.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <fmt/format.h>
#include <mutex>
#include <nlohmann/json.hpp>
#include <thread>

namespace lantern {

namespace {

using nlohmann::json;

constexpr const char* Title = "Lanternroad";
constexpr int MaxConcurrentExchanges = 32;
constexpr double ExchangesPerSecond = 0.5; // of one address, after its burst
constexpr int AnswerTimeout = 10;
constexpr std::chrono::minutes ClientSecretLifetime{5};
constexpr size_t HashLength = 64;              // of a digest in hexadecimal digits
constexpr size_t MaxPendingRevocations = 1000; // while Apple doesn't answer

std::string GetPath(const std::string& address)
{
    const size_t host = address.find("://");
    const size_t path = address.find('/', host == std::string::npos ? 0 : host + 3);
    return path == std::string::npos ? "/" : address.substr(path);
}

std::string GetText(const json& object, const char* name)
{
    const auto field = object.find(name);
    return field != object.end() && field->is_string() ? field->get<std::string>() : "";
}

std::string Read(const std::filesystem::path& file)
{
    if (auto text = ReadFile(file))
        return std::move(*text);
    throw StoreError(fmt::format("{} can't be read; sign-in with Apple needs it.", file.string()));
}

} // namespace

AppleSettings ReadAppleSettings(const std::filesystem::path& file)
{
    const json values = json::parse(Read(file), nullptr, false);
    if (!values.is_object())
        throw StoreError(fmt::format("{} isn't a JSON object.", file.string()));
    const auto need = [&](const char* name) {
        std::string text = GetText(values, name);
        if (text.empty())
            throw StoreError(fmt::format("{}: \"{}\" is missing.", file.string(), name));
        return text;
    };
    AppleSettings settings{.clientId = need("ClientId"),
                           .teamId = need("TeamId"),
                           .keyId = need("KeyId"),
                           .keyFile = file.parent_path() / need("KeyFile"),
                           .returnAddress = need("ReturnAddress"),
                           .authorities = GetText(values, "Authorities")};
    const json port = values.value("Port", json());
    if (!port.is_number_unsigned() || port == 0 || port > 0xffff)
        throw StoreError(fmt::format("{}: \"Port\" must be a number from 1 to 65535, without quotes.", file.string()));
    settings.port = port.get<uint16_t>();
    if (const std::string provider = GetText(values, "Provider"); !provider.empty())
        settings.provider = provider;
    if (!settings.returnAddress.starts_with("https://") || !settings.provider.starts_with("https://"))
        throw StoreError(fmt::format("{}: addresses must begin with https://", file.string()));
    return settings;
}

struct AppleService::Impl
{
    Impl(AppleSettings given, const std::filesystem::path& certificate, const std::filesystem::path& key,
         StoreSignInResult storeSignInResult)
        : settings(std::move(given)),
          privateKey(Read(settings.keyFile)),
          storeSignInResult(std::move(storeSignInResult))
    {
        try {
            SignEcdsa(privateKey, "");
        } catch (const std::exception& error) {
            throw StoreError(fmt::format("{}: {}", settings.keyFile.string(), error.what()));
        }
        try {
            server.emplace(
                WebServerSettings{.certificate = certificate,
                                  .key = key,
                                  .listenAt = settings.listenAt,
                                  .port = settings.port,
                                  .sharesPort = true, // the next host may start beside this one
                                  .isBehindBalancer = settings.isBehindBalancer,
                                  .threads = MaxConcurrentExchanges,
                                  .connectionLimits = {.maxUnauthenticatedPerNetwork = settings.maxPerClient}},
                [this](const PageRequest& request) { return Serve(request); });
        } catch (const std::exception& error) {
            throw StoreError(
                fmt::format("Can't listen on port {} for sign-in with Apple: {}", settings.port, error.what()));
        }
    }

    // OAuth's "state", which Apple's page gives back: the game that opened the page, with an HMAC.
    std::string MakeState(const std::string& game) const
    {
        return fmt::format("{}.{}", game, ToHex(HmacSha256(privateKey, "page " + game)));
    }

    // An access token with an HMAC. The game sends it back to revoke the consent.
    std::string SignAccessToken(const std::string& accessToken) const
    {
        return ToHex(HmacSha256(privateKey, "consent " + accessToken)) + accessToken;
    }

    WebPage Serve(const PageRequest& request)
    {
        if (request.path != GetPath(settings.returnAddress))
            return {};
        if (!request.form)
            return {Title, "To sign in with Apple, begin in the game. If it has led you here, it is too old for that: "
                           "please get the newest one."};
        return HandleCallback(*request.form, request.rateLimitKey);
    }

    // What the browser posts here may be forged: only what Apple returns for its code counts. The page may have been
    // opened by an attacker, who sent its address to the player. So the game also needs a key, which the browser takes
    // to the game on the player's own machine.
    WebPage HandleCallback(WebForm answer, const std::string& network)
    {
        const std::string state = answer["state"];
        const std::string game = state.substr(0, state.rfind('.'));
        WebPage page{Title, "Nobody was signed in. You can close this page."};
        if (state != MakeState(game))
            return page; // not opened by this service
        const std::string nonceHash = game.substr(0, HashLength);
        page.formUrl = fmt::format("http://127.0.0.1:{}/{}", game.substr(HashLength + 1), nonceHash);
        if (answer["code"].empty() || !exchanges.TryAcquire(network))
            return page;
        try {
            const auto [subject, accessToken] = Exchange(answer["code"], nonceHash);
            const std::string key = ToHex(RandomBytes(HashLength / 2));
            storeSignInResult(fmt::format("{} {}", nonceHash, key), subject, SignAccessToken(accessToken));
            page.text = "The game on this machine goes on by itself.";
            page.form = {{"key", key}};
        } catch (const std::exception& error) {
            LogProblem(fmt::format("A sign-in with Apple failed: {}", error.what()));
        }
        return page;
    }

    // Exchanges an authorization code for the player's Apple ID and the access token. Throws when the code or the ID
    // token isn't valid.
    std::pair<std::string, std::string> Exchange(const std::string& code, const std::string& nonceHash)
    {
        const WebResponse answer = PostToApple(
            "/auth/token",
            {{"grant_type", "authorization_code"}, {"code", code}, {"redirect_uri", settings.returnAddress}});
        if (!answer.error.empty())
            throw StoreError(answer.error); // without the body, which may hold tokens
        const json tokens = json::parse(answer.body, nullptr, false);
        if (!tokens.is_object())
            throw StoreError("malformed answer");
        const AppleTokenVerifier token(GetText(tokens, "id_token"));
        if (const std::string fault = FindFault(token); !fault.empty())
            throw StoreError(fault);
        if (token.GetClaim("nonce") != nonceHash)
            throw StoreError("the token belongs to another sign-in");
        if (token.GetClaim("sub").empty())
            throw StoreError("the token has no subject");
        return {token.GetClaim("sub"), GetText(tokens, "access_token")};
    }

    std::string FindFault(const AppleTokenVerifier& token)
    {
        if (std::string fault = token.CheckClaims(settings.clientId); !fault.empty())
            return fault;
        std::unique_lock lock(mutex);
        json known = keys;
        lock.unlock(); // Apple may take long to answer
        if (!known.contains(token.GetKeyId())) {
            const WebResponse answer = RequestWebBlocking(
                {.url = settings.provider + "/auth/keys", .timeout = AnswerTimeout, .caFile = settings.authorities});
            if (!answer.error.empty())
                return answer.error;
            known = AppleTokenVerifier::IndexKeysById(answer.body);
            lock.lock();
            keys = known;
        }
        return token.CheckSignature(known);
    }

    // Authenticates the request by a client secret, a JWT that is signed with the key from Apple.
    WebResponse PostToApple(const char* path, WebForm form) const
    {
        const auto now = std::chrono::floor<std::chrono::seconds>(Clock::Get().GetUtcNow()).time_since_epoch();
        const json header{{"alg", "ES256"}, {"kid", settings.keyId}};
        const json claims{{"iss", settings.teamId},
                          {"iat", now.count()},
                          {"exp", (now + ClientSecretLifetime).count()},
                          {"aud", "https://appleid.apple.com"},
                          {"sub", settings.clientId}};
        const std::string text = TextCodec::Encode(header.dump()) + "." + TextCodec::Encode(claims.dump());
        form["client_id"] = settings.clientId;
        form["client_secret"] = text + "." + TextCodec::Encode(SignEcdsa(privateKey, text));
        return RequestWebBlocking({.url = settings.provider + path,
                                   .body = WriteForm(form),
                                   .timeout = AnswerTimeout,
                                   .caFile = settings.authorities});
    }

    // Runs in the background.
    void RevokeConsents(std::stop_token stop)
    {
        std::unique_lock lock(mutex);
        while (wake.wait(lock, stop, [this] { return !revocations.empty(); }) && !stop.stop_requested()) {
            const std::string accessToken = std::move(revocations.front());
            revocations.pop_front();
            lock.unlock();
            const WebResponse answer =
                PostToApple("/auth/revoke", {{"token", accessToken}, {"token_type_hint", "access_token"}});
            if (!answer.error.empty())
                LogProblem(fmt::format("Revoking a consent at Apple failed: {}", answer.error));
            lock.lock();
        }
    }

    const AppleSettings settings;
    const std::string privateKey;
    const StoreSignInResult storeSignInResult;
    RateLimiter exchanges{settings.maxPerClient == 0 ? 0 : ExchangesPerSecond,
                          static_cast<double>(settings.maxPerClient)};
    std::mutex mutex;
    json keys = json::object();          // guarded; Apple's, by their ids
    std::deque<std::string> revocations; // guarded; access tokens
    std::condition_variable_any wake;
    std::optional<WebServer> server;
    std::jthread revoker{[this](std::stop_token stop) { RevokeConsents(stop); }};
};

AppleService::AppleService(AppleSettings settings, const std::filesystem::path& certificate,
                           const std::filesystem::path& key, StoreSignInResult storeSignInResult)
    : m_impl(std::make_unique<Impl>(std::move(settings), certificate, key, std::move(storeSignInResult)))
{
}

AppleService::~AppleService() = default;

std::string AppleService::GetSignInUrl(const std::string& nonceHash, uint16_t port) const
{
    const AppleSettings& settings = m_impl->settings;
    if (nonceHash.size() != HashLength || nonceHash.find_first_not_of("0123456789abcdef") != std::string::npos)
        return "";
    if (port == 0)
        return settings.returnAddress; // it says that the game is too old
    return fmt::format("{}/auth/authorize?{}", settings.provider,
                       WriteForm({{"client_id", settings.clientId},
                                  {"redirect_uri", settings.returnAddress},
                                  {"response_type", "code"},
                                  {"response_mode", "form_post"},
                                  {"state", m_impl->MakeState(fmt::format("{}.{}", nonceHash, port))},
                                  {"nonce", nonceHash}}));
}

void AppleService::RevokeConsent(const std::string& signedToken) const
{
    const std::string accessToken = signedToken.substr(std::min(HashLength, signedToken.size()));
    if (accessToken.empty() || signedToken != m_impl->SignAccessToken(accessToken))
        return;
    const std::lock_guard lock(m_impl->mutex);
    std::deque<std::string>& revocations = m_impl->revocations;
    if (revocations.size() < MaxPendingRevocations && std::ranges::find(revocations, accessToken) == revocations.end())
        revocations.push_back(accessToken);
    m_impl->wake.notify_one();
}

} // namespace lantern
