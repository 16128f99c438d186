// Identity tokens that must pass, and all that must not.
#include "core/AppleTokenVerifier.h"

#include "SignedTokens.h"
#include "TempFolder.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

using nlohmann::json;

class AppleTokenVerifierTest : public testing::Test
{
protected:
    std::string Verify(std::string token)
    {
        const auto ask = [this]() -> Task<WebResponse> {
            ++requests;
            if (offline)
                co_return WebResponse{.error = "No route"};
            co_return WebResponse{.body = json{{"keys", published}}.dump()};
        };
        const AppleTokenVerifier verifier(std::move(token), cache, ask);
        return verifier.Verify("lantern").Result();
    }

    const TokenKey key;
    const TempFolder folder;
    Preferences cache{folder.path / "keys"};
    json published = json::array({key.Publish("one")});
    bool offline = false;
    int requests = 0;
};

TEST_F(AppleTokenVerifierTest, SaysWhatIsWrong)
{
    const std::pair<std::string, const char*> cases[] = {
        {key.Sign(), ""},
        {key.Sign({}, {{"exp", TokenKey::Now()}}), ""},
        {key.Sign({{"alg", "none"}}), "Unexpected header (alg)."},
        {key.Sign({}, {{"iss", "https://example.com"}}), "Unexpected payload (iss)."},
        {key.Sign({}, {{"aud", "another game"}}), "Unexpected payload (aud)."},
        {key.Sign({}, {{"exp", TokenKey::Now() - 1}}), "JWT expired."},
        {key.Sign({{"kid", "two"}}), "Public key not found (kid=two)."},
        {key.Sign().substr(0, key.Sign().rfind('.')) + "." + TextCodec::Encode(std::string(256, 'x')),
         "Invalid JWT signature."},
    };
    for (const auto& [token, complaint] : cases)
        EXPECT_EQ(Verify(token), complaint) << token;
    EXPECT_THROW(Verify("two.parts"), std::invalid_argument);
}

TEST_F(AppleTokenVerifierTest, KeysAreFetchedOnlyWhenMissing)
{
    offline = true;
    EXPECT_EQ(Verify(key.Sign()), "No route.");
    offline = false;
    EXPECT_EQ(Verify(key.Sign()), "");
    EXPECT_EQ(Verify(key.Sign()), "");
    EXPECT_EQ(requests, 2);
    published = json::array({key.Publish("two")}); // the old one has been taken back
    EXPECT_EQ(Verify(key.Sign({{"kid", "two"}})), "");
    EXPECT_EQ(Verify(key.Sign()), "Public key not found (kid=one).");
}

} // namespace
} // namespace lantern
