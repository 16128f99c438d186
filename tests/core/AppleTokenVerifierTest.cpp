// Verification of valid and invalid identity tokens.
#include "core/AppleTokenVerifier.h"

#include "SignedTokens.h"
#include "TempFolder.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

using nlohmann::json;

// Signs tokens with a key of its own and checks the text that AppleTokenVerifier returns, which is
// empty for a valid token. Verify makes a new verifier for each call, so only the cache on disk
// carries keys from one call to the next. The fake key request counts its calls and answers with
// publishedKeys or, while offline is set, with an error.
class AppleTokenVerifierTest : public testing::Test
{
protected:
    std::string Verify(std::string token)
    {
        const auto fetchKeys = [this]() -> Task<WebResponse> {
            ++requests;
            if (offline)
                co_return WebResponse{.error = "No route"};
            co_return WebResponse{.body = json{{"keys", publishedKeys}}.dump()};
        };
        const AppleTokenVerifier verifier(std::move(token), cache, fetchKeys);
        return verifier.Verify("lantern").Result();
    }

    const TokenKey key;
    const TempFolder folder;
    Preferences cache{folder.path / "keys"};
    // Members are initialized in the order of declaration: key must come before this one, and
    // folder before cache.
    json publishedKeys = json::array({key.Publish("one")});
    bool offline = false;
    int requests = 0;
};

TEST_F(AppleTokenVerifierTest, InvalidTokensAreRefusedWithReason)
{
    // Apart from the named change each token is valid, so the reason can only come from that
    // change. A token is still accepted in the very second in which it expires. The last case
    // swaps the signature for 256 other bytes, the right length for this key, so the comparison
    // itself has to fail.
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
    for (const auto& [token, error] : cases)
        EXPECT_EQ(Verify(token), error) << token;
    // Text without three parts is no token at all, and is reported by an exception instead of a
    // returned reason.
    EXPECT_THROW(Verify("two.parts"), std::invalid_argument);
}

TEST_F(AppleTokenVerifierTest, KeysAreFetchedOnlyWhenMissing)
{
    offline = true;
    EXPECT_EQ(Verify(key.Sign()), "No route.");
    offline = false;
    EXPECT_EQ(Verify(key.Sign()), "");
    EXPECT_EQ(Verify(key.Sign()), "");
    // One failed and one successful request; the third verification found its key in the cache.
    EXPECT_EQ(requests, 2);
    publishedKeys = json::array({key.Publish("two")}); // the old one is revoked
    // An unknown id causes a new request, whose answer replaces the cached keys. That is why "one"
    // is no longer found afterwards.
    EXPECT_EQ(Verify(key.Sign({{"kid", "two"}})), "");
    EXPECT_EQ(Verify(key.Sign()), "Public key not found (kid=one).");
}

} // namespace
} // namespace lantern
