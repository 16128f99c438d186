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
constexpr const char* KeysAddress = "https://appleid.apple.com/auth/keys"; // and the name under which they are kept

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

bool IsOver(const json& payload)
{
    const auto end = payload.find("exp");
    return end == payload.end() || !end->is_number_integer() ||
           end->get<std::int64_t>() <
               std::chrono::floor<std::chrono::seconds>(Clock::Get().GetUtcNow()).time_since_epoch().count();
}

// A published set of keys, by their ids.
json SortKeys(const json& published)
{
    json keys = json::object();
    if (const auto list = published.find("keys"); list != published.end())
        for (const json& key : *list)
            if (const std::string id = GetText(key, "kid"); !id.empty())
                keys[id] = key;
    return keys;
}

} // namespace

AppleTokenVerifier::AppleTokenVerifier(std::string token, Preferences& cache, KeySource askForKeys)
    : m_cache(cache),
      m_askForKeys(std::move(askForKeys))
{
    const std::size_t first = token.find('.');
    const std::size_t second = first == std::string::npos ? first : token.find('.', first + 1);
    if (second == std::string::npos || token.find('.', second + 1) != std::string::npos)
        throw std::invalid_argument("A token has three parts.");
    m_header = TextCodec::Decode(token.substr(0, first));
    m_payload = TextCodec::Decode(token.substr(first + 1, second - first - 1));
    m_signature = TextCodec::Decode(token.substr(second + 1));
    m_signedPart = token.substr(0, second);
}

Task<WebAnswer> AppleTokenVerifier::AskApple()
{
    return RequestWeb({.address = KeysAddress});
}

Task<std::string> AppleTokenVerifier::Verify(std::string clientId) const
{
    const json header = ReadObject(m_header);
    const json payload = ReadObject(m_payload);
    if (GetText(header, "alg") != "RS256")
        co_return "Unexpected header (alg).";
    if (GetText(payload, "iss") != Issuer)
        co_return "Unexpected payload (iss).";
    if (GetText(payload, "aud") != clientId)
        co_return "Unexpected payload (aud).";
    if (IsOver(payload))
        co_return "JWT expired.";

    const std::string keyId = GetText(header, "kid");
    json keys = ReadObject(m_cache.Read(KeysAddress, ""));
    if (!keys.contains(keyId)) {
        const WebAnswer answer = co_await m_askForKeys();
        if (std::string error = WebRequestUtil::GetRequestError(answer); !error.empty())
            co_return error;
        keys = SortKeys(ReadObject(answer.body));
        m_cache.Write(KeysAddress, keys.dump());
    }
    if (!keys.contains(keyId))
        co_return fmt::format("Public key not found (kid={}).", keyId);
    const std::string modulus = TextCodec::Decode(GetText(keys[keyId], "n"));
    const std::string exponent = TextCodec::Decode(GetText(keys[keyId], "e"));
    co_return VerifyRsa(m_signedPart, m_signature, modulus, exponent) ? "" : "Invalid JWT signature.";
}

} // namespace lantern
