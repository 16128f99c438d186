// Server side of "Sign in with Apple" (OAuth). Apple has the browser post the player's authorization code here; the
// service exchanges it for an ID token and verifies that. The browser then posts a one-time key to the game on its own
// machine, and the game signs in with this key and its nonce. Without the key, an attacker could send the address of an
// authorization page to another player and sign in as that player.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

namespace lantern {

struct AppleSettings
{
    std::string clientId;          // of the game
    std::string teamId;            // of its publisher
    std::string keyId;             // of the key in `keyFile`
    std::filesystem::path keyFile; // PEM, from Apple
    std::string returnAddress;     // https://HOST/PATH, which leads to this service's `port`
    uint16_t port = 0;

    std::string listenAt;          // see WebServerSettings
    size_t maxPerClient = 16;      // concurrent browsers, and sign-ins, of one address; see WebServer
    bool isBehindBalancer = false; // the same

    std::string provider = "https://appleid.apple.com";
    std::string authorities; // see WebRequest
};

// Reads the JSON file that docs/apple.md describes. Throws StoreError when a value is missing or wrong.
AppleSettings ReadAppleSettings(const std::filesystem::path& file);

class AppleService
{
public:
    // Stores the result of a sign-in; see AccountTables::StoreWebSignInResult. Called on several threads.
    using StoreSignInResult =
        std::function<void(const std::string& hashedProof, const std::string& subject, const std::string& accessToken)>;
    AppleService(AppleSettings settings, const std::filesystem::path& certificate, const std::filesystem::path& key,
                 StoreSignInResult storeSignInResult);
    ~AppleService();

    // Address of the page that the player opens to sign in; empty for a malformed hash. `port`: where the game waits
    // for the browser on its own machine. Older games send 0 and get a page that asks for an update.
    std::string GetSignInUrl(const std::string& nonceHash, uint16_t port) const;
    // Revokes the consent at Apple, in the background. `signedToken` is the access token that `storeSignInResult` was
    // given.
    void RevokeConsent(const std::string& signedToken) const;

private:
    struct Impl;
    std::unique_ptr<Impl> m_impl;
};

} // namespace lantern
