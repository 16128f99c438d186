// What the service of a shared world does so that its players can sign in with Apple. The game opens Apple's page in
// the browser; the player's answer comes to this service, over HTTPS; the service exchanges it, with a key of its own,
// for a token that says who the player is, and checks that. Then the browser brings the game on its own machine a key,
// and with that and the nonce the game signs in. So nobody gains by sending the page of his game to somebody else.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

namespace lantern {

struct AppleSettings
{
    std::string clientId;          // as Apple knows the game
    std::string teamId;            // and who publishes it
    std::string keyId;             // of the key in `key`
    std::filesystem::path keyFile; // PEM, from Apple
    std::string returnAddress;     // https://HOST/PATH, which leads to this service's `port`
    uint16_t port = 0;

    std::string at;                // see WebServerSettings
    size_t maxPerClient = 16;      // browsers, and sign-ins, at once from one address; see WebServer
    bool isBehindBalancer = false; // the same

    std::string provider = "https://appleid.apple.com";
    std::string authorities; // see WebRequest
};

// From a file of names and values; the docs say which. Throws StoreError with a sentence for one that is missing.
AppleSettings ReadAppleSettings(const std::filesystem::path& file);

class AppleService
{
public:
    // `keep` is told whom an answer names (see AccountTables::KeepConsent), on several threads.
    using Keep =
        std::function<void(const std::string& mark, const std::string& subject, const std::string& accessToken)>;
    AppleService(AppleSettings settings, const std::filesystem::path& certificate, const std::filesystem::path& key,
                 Keep keep);
    ~AppleService();

    // For a game that waits for its browser at `port` of its own machine. Older games don't: 0 leads to a page that
    // says so.
    std::string GetSignInUrl(const std::string& nonceHash, uint16_t port) const;
    // Soon. Only for who has got this text with the consent.
    void RevokeConsent(const std::string& consent) const;

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

} // namespace lantern
