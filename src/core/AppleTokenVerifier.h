// Verifies an identity token (JWT) of Sign in with Apple: issuer, audience, expiry and signature.
//
//     const std::string error = co_await AppleTokenVerifier(token).Verify(clientId); // empty: the token is valid
//
// Callers with a key cache of their own call CheckClaims, then CheckSignature.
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

    // `cache` holds Apple's public keys; `fetchKeys` is called when the token's key isn't among them. Throws
    // std::invalid_argument when the text isn't a JWT.
    explicit AppleTokenVerifier(std::string token, Preferences& cache = Preferences::Get(),
                                KeySource fetchKeys = FetchAppleKeys);

    Task<std::string> Verify(std::string clientId) const;

    std::string CheckClaims(const std::string& clientId) const;
    std::string CheckSignature(const nlohmann::json& keys) const;
    std::string GetKeyId() const;
    std::string GetClaim(const char* name) const; // such as "sub", the user's id

    // Converts a published key set (JWKS) to an object with the keys by id.
    static nlohmann::json IndexKeysById(const std::string& keySet);

private:
    static Task<WebResponse> FetchAppleKeys();

    std::string m_header;
    std::string m_payload;
    std::string m_signedPart; // header and payload as encoded in the token
    std::string m_signature;
    Preferences& m_cache;
    KeySource m_fetchKeys;
};

} // namespace lantern
