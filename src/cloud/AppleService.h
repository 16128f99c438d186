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
    // `keep` stores a consent (see AccountTables::KeepConsent). Called on several threads.
    using Keep =
        std::function<void(const std::string& mark, const std::string& subject, const std::string& accessToken)>;
    AppleService(AppleSettings settings, const std::filesystem::path& certificate, const std::filesystem::path& key,
                 Keep keep);
    ~AppleService();

    // Address of the page that the player opens to sign in; empty for a malformed hash. `port`: where the game waits
    // for the browser on its own machine. Older games send 0 and get a page that asks for an update.
    std::string GetSignInUrl(const std::string& nonceHash, uint16_t port) const;
    // In the background. `consent`: the access token as `keep` got it.
    void RevokeConsent(const std::string& consent) const;

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

} // namespace lantern
