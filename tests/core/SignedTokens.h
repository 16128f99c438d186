// Signs identity tokens like Apple, and publishes the public key.
#pragma once

#include "core/TextCodec.h"
#include "engine/device/Clock.h"

#include <memory>
#include <nlohmann/json.hpp>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/rsa.h>
#include <string>

namespace lantern {

// Holds an RSA key pair and uses it to make both sides of a verification: Sign returns a complete
// token, and Publish the public key in the form of a JSON web key. All ids share the one key pair,
// so tokens and published keys match as long as their kid is the same. Times come from the shared
// Clock, like those of the code under test.
class TokenKey
{
public:
    static std::int64_t Now()
    {
        return std::chrono::floor<std::chrono::seconds>(Clock::Get().GetUtcNow()).time_since_epoch().count();
    }

    nlohmann::json Publish(const std::string& id) const
    {
        // The modulus and the exponent are all that is needed to check a signature; the private
        // part never leaves this class.
        return {{"kid", id}, {"n", GetParameter(OSSL_PKEY_PARAM_RSA_N)}, {"e", GetParameter(OSSL_PKEY_PARAM_RSA_E)}};
    }

    // A valid token for the client id "lantern", with these changes.
    std::string Sign(const nlohmann::json& headerChanges = {}, const nlohmann::json& payloadChanges = {}) const
    {
        nlohmann::json header{{"alg", "RS256"}, {"kid", "one"}};
        nlohmann::json payload{{"iss", "https://appleid.apple.com"}, {"aud", "lantern"}, {"exp", Now() + 60}};
        // A change replaces a default field or adds a new one, but can't remove any.
        for (const auto& [name, value] : headerChanges.items())
            header[name] = value;
        for (const auto& [name, value] : payloadChanges.items())
            payload[name] = value;
        // The changes are already in the signed text, so a changed token still has a correct
        // signature and is refused for its content alone.
        const std::string text = TextCodec::Encode(header.dump()) + "." + TextCodec::Encode(payload.dump());
        // An RSA signature is as long as the modulus: 2048 bits are 256 bytes.
        std::string signature(256, '\0');
        size_t length = signature.size();
        const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> signing(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
        // With an RSA key OpenSSL uses PKCS #1 v1.5 padding by default, which together with
        // SHA-256 is what RS256 means.
        EVP_DigestSignInit(signing.get(), nullptr, EVP_sha256(), nullptr, m_key.get());
        EVP_DigestSign(signing.get(), reinterpret_cast<unsigned char*>(signature.data()), &length,
                       reinterpret_cast<const unsigned char*>(text.data()), text.size());
        return text + "." + TextCodec::Encode(signature);
    }

private:
    std::string GetParameter(const char* name) const
    {
        // Starting from null makes OpenSSL allocate the number, which then has to be freed here.
        BIGNUM* number = nullptr;
        EVP_PKEY_get_bn_param(m_key.get(), name, &number);
        // The size is the smallest that holds the number, so there are no leading zeros: the usual
        // exponent 65537 takes three bytes.
        std::string bytes(static_cast<size_t>(BN_num_bytes(number)), '\0');
        BN_bn2bin(number, reinterpret_cast<unsigned char*>(bytes.data()));
        BN_free(number);
        return TextCodec::Encode(bytes);
    }

    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> m_key{EVP_RSA_gen(2048), &EVP_PKEY_free};
};

} // namespace lantern
