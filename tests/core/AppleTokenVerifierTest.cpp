// Identity tokens that must pass, and all that must not.
#include "core/AppleTokenVerifier.h"

#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <memory>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/rsa.h>
#include <unistd.h>

namespace lantern {
namespace {

using nlohmann::json;

std::string Encode(std::string_view bytes)
{
    std::string text = EncodeBase64(bytes);
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    return text.substr(0, text.find('='));
}

class AppleTokenVerifierTest : public testing::Test
{
protected:
    ~AppleTokenVerifierTest() override { std::filesystem::remove(file); }

    json Publish(const char* id) const
    {
        const auto part = [&](const char* name) {
            BIGNUM* number = nullptr;
            EVP_PKEY_get_bn_param(key.get(), name, &number);
            std::string bytes(static_cast<size_t>(BN_num_bytes(number)), '\0');
            BN_bn2bin(number, reinterpret_cast<unsigned char*>(bytes.data()));
            BN_free(number);
            return Encode(bytes);
        };
        return {{"kid", id}, {"n", part(OSSL_PKEY_PARAM_RSA_N)}, {"e", part(OSSL_PKEY_PARAM_RSA_E)}};
    }

    // A valid token, but for these fields.
    std::string Sign(const json& headerChanges = {}, const json& payloadChanges = {}) const
    {
        json header{{"alg", "RS256"}, {"kid", "one"}};
        json payload{{"iss", "https://appleid.apple.com"}, {"aud", "lantern"}, {"exp", Now() + 60}};
        header.update(headerChanges.is_null() ? json::object() : headerChanges);
        payload.update(payloadChanges.is_null() ? json::object() : payloadChanges);
        const std::string text = Encode(header.dump()) + "." + Encode(payload.dump());
        std::string signature(256, '\0');
        size_t length = signature.size();
        const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> signing(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
        EVP_DigestSignInit(signing.get(), nullptr, EVP_sha256(), nullptr, key.get());
        EVP_DigestSign(signing.get(), reinterpret_cast<unsigned char*>(signature.data()), &length,
                       reinterpret_cast<const unsigned char*>(text.data()), text.size());
        return text + "." + Encode(signature);
    }

    std::string Verify(std::string token)
    {
        const auto ask = [this]() -> Task<WebAnswer> {
            ++requests;
            if (offline)
                co_return WebAnswer{.error = "No route"};
            co_return WebAnswer{.body = json{{"keys", published}}.dump()};
        };
        const AppleTokenVerifier verifier(std::move(token), cache, ask);
        return verifier.Verify("lantern").Result();
    }

    static std::int64_t Now()
    {
        return std::chrono::floor<std::chrono::seconds>(Clock::Get().GetUtcNow()).time_since_epoch().count();
    }

    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key{EVP_RSA_gen(2048), &EVP_PKEY_free};
    const std::filesystem::path file = std::filesystem::temp_directory_path() / ("keys-" + std::to_string(getpid()));
    Preferences cache{file};
    json published = json::array({Publish("one")});
    bool offline = false;
    int requests = 0;
};

TEST_F(AppleTokenVerifierTest, SaysWhatIsWrong)
{
    const std::pair<std::string, const char*> cases[] = {
        {Sign(), ""},
        {Sign({}, {{"exp", Now()}}), ""},
        {Sign({{"alg", "none"}}), "Unexpected header (alg)."},
        {Sign({}, {{"iss", "https://example.com"}}), "Unexpected payload (iss)."},
        {Sign({}, {{"aud", "another game"}}), "Unexpected payload (aud)."},
        {Sign({}, {{"exp", Now() - 1}}), "JWT expired."},
        {Sign({{"kid", "two"}}), "Public key not found (kid=two)."},
        {Sign().substr(0, Sign().rfind('.')) + "." + Encode(std::string(256, 'x')), "Invalid JWT signature."},
    };
    for (const auto& [token, complaint] : cases)
        EXPECT_EQ(Verify(token), complaint) << token;
    EXPECT_THROW(Verify("two.parts"), std::invalid_argument);
}

TEST_F(AppleTokenVerifierTest, AsksForKeysOnlyWhenItHasNotTheRightOne)
{
    offline = true;
    EXPECT_EQ(Verify(Sign()), "No route.");
    offline = false;
    EXPECT_EQ(Verify(Sign()), "");
    EXPECT_EQ(Verify(Sign()), "");
    EXPECT_EQ(requests, 2);
    published = json::array({Publish("two")}); // the old one has been taken back
    EXPECT_EQ(Verify(Sign({{"kid", "two"}})), "");
    EXPECT_EQ(Verify(Sign()), "Public key not found (kid=one).");
}

} // namespace
} // namespace lantern
