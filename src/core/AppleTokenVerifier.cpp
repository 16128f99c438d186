/*
 * Splits a JWT into its three parts, then judges the claims before the signature, because the
 * claims need no network. Verify looks up the token's key id in the cached key index and fetches
 * Apple's keys only when it is missing. Check results travel as text: an empty one means success,
 * any other describes the failure.
 */
#include "core/AppleTokenVerifier.h"

#include "core/TextCodec.h"
#include "core/WebRequestUtil.h"
#include "engine/device/Crypto.h"

#include <chrono>
#include <fmt/format.h>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace lantern {

namespace {

using nlohmann::json;

constexpr const char* Issuer = "https://appleid.apple.com";
constexpr const char* KeysUrl = "https://appleid.apple.com/auth/keys"; // also the cache key

// Parsing runs without exceptions: malformed text gives a discarded value, which isn't an object
// and so becomes {}. Callers then simply see missing fields.
json ReadObject(const std::string& text)
{
    json object = json::parse(text, nullptr, false);
    return object.is_object() ? object : json::object();
}

std::string GetText(const json& object, const char* name)
{
    const auto field = object.find(name);
    return field != object.end() && field->is_string() ? field->get<std::string>() : "";
}

// A missing or non-integer exp counts as expired. Times compare in whole seconds: exp 1000 still
// holds at 1000.9 and fails at 1001.
bool IsExpired(const json& payload)
{
    const auto expiry = payload.find("exp");
    return expiry == payload.end() || !expiry->is_number_integer() ||
           expiry->get<std::int64_t>() <
               std::chrono::floor<std::chrono::seconds>(Clock::Get().GetUtcNow()).time_since_epoch().count();
}

} // namespace

AppleTokenVerifier::AppleTokenVerifier(std::string token, Preferences& cache, KeySource fetchKeys)
    : m_cache(cache),
      m_fetchKeys(std::move(fetchKeys))
{
    // For "aa.bbb.cc" first is 2 and second is 6, so the encoded payload has 6 - 2 - 1 = 3
    // characters.
    const std::size_t first = token.find('.');
    const std::size_t second = first == std::string::npos ? first : token.find('.', first + 1);
    if (second == std::string::npos || token.find('.', second + 1) != std::string::npos)
        throw std::invalid_argument("Invalid token: expected three parts.");
    m_header = TextCodec::Decode(token.substr(0, first));
    m_payload = TextCodec::Decode(token.substr(first + 1, second - first - 1));
    m_signature = TextCodec::Decode(token.substr(second + 1));
    // The signature covers the encoded text with the dot between, so the decoded parts can't stand
    // in for it.
    m_signedPart = token.substr(0, second);
}

Task<WebResponse> AppleTokenVerifier::FetchAppleKeys()
{
    return RequestWeb({.url = KeysUrl});
}

// Entries without a text kid are skipped, and of two with the same id the later one wins.
json AppleTokenVerifier::IndexKeysById(const std::string& keySet)
{
    json keys = json::object();
    const json document = ReadObject(keySet);
    if (const auto list = document.find("keys"); list != document.end())
        for (const json& key : *list)
            if (const std::string id = GetText(key, "kid"); !id.empty())
                keys[id] = key;
    return keys;
}

std::string AppleTokenVerifier::GetKeyId() const
{
    return GetText(ReadObject(m_header), "kid");
}

std::string AppleTokenVerifier::GetClaim(const char* name) const
{
    return GetText(ReadObject(m_payload), name);
}

std::string AppleTokenVerifier::CheckClaims(const std::string& clientId) const
{
    if (GetText(ReadObject(m_header), "alg") != "RS256")
        return "Unexpected header (alg).";
    if (GetClaim("iss") != Issuer)
        return "Unexpected payload (iss).";
    if (GetClaim("aud") != clientId)
        return "Unexpected payload (aud).";
    return IsExpired(ReadObject(m_payload)) ? "JWT expired." : "";
}

std::string AppleTokenVerifier::CheckSignature(const json& keys) const
{
    const auto key = keys.find(GetKeyId());
    if (key == keys.end())
        return fmt::format("Public key not found (kid={}).", GetKeyId());
    const std::string modulus = TextCodec::Decode(GetText(*key, "n"));
    const std::string exponent = TextCodec::Decode(GetText(*key, "e"));
    return VerifyRsa(m_signedPart, m_signature, modulus, exponent) ? "" : "Invalid JWT signature.";
}

// clientId is taken by value since the coroutine may suspend; the verifier itself must outlive the
// task.
Task<std::string> AppleTokenVerifier::Verify(std::string clientId) const
{
    if (std::string error = CheckClaims(clientId); !error.empty())
        co_return error;
    json keys = ReadObject(m_cache.Read(KeysUrl, ""));
    if (!keys.contains(GetKeyId())) {
        const WebResponse response = co_await m_fetchKeys();
        if (std::string error = WebRequestUtil::GetRequestError(response); !error.empty())
            co_return error;
        // The new index replaces the cached one whole, so keys that Apple has withdrawn disappear
        // with it.
        keys = IndexKeysById(response.body);
        m_cache.Write(KeysUrl, keys.dump());
    }
    co_return CheckSignature(keys);
}

} // namespace lantern
