// Checks an identity token of the sign-in with Apple: that Apple has signed it, for this game, and not too long ago.
//
//     const std::string complaint = co_await AppleTokenVerifier(token).Verify(clientId); // empty: it is valid
//
// Callers that keep the keys themselves check in two steps: CheckClaims, then CheckSignature.
#pragma once

#include "engine/async/Task.h"
#include "engine/device/Preferences.h"
#include "engine/web/WebRequest.h"

#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <string>

namespace lantern {

class AppleTokenVerifier
{
public:
    using KeySource = std::function<Task<WebResponse>()>;

    // `cache` keeps the public keys, which change seldom; `askForKeys` is asked when it doesn't hold the right one.
    // Throws std::invalid_argument when the text is no token at all.
    explicit AppleTokenVerifier(std::string token, Preferences& cache = Preferences::Get(),
                                KeySource askForKeys = FetchAppleKeys);

    Task<std::string> Verify(std::string clientId) const;

    std::string CheckClaims(const std::string& clientId) const; // in what the token says
    std::string CheckSignature(const nlohmann::json& keys) const;
    std::string GetKeyId() const;
    std::string GetClaim(const char* name) const; // "sub", the user's id; "nonce"

    // A published set of keys, by their ids.
    static nlohmann::json IndexKeysById(const std::string& published);

private:
    static Task<WebResponse> FetchAppleKeys();

    std::string m_header;
    std::string m_payload;
    std::string m_signedPart; // both as they stand in the token
    std::string m_signature;
    Preferences& m_cache;
    KeySource m_askForKeys;
};

} // namespace lantern
