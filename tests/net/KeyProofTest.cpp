#include "net/KeyProof.h"

#include "engine/device/Clock.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

TEST(KeyProofTest, IdentifiesPlayerWithoutRevealingSecret)
{
    const std::string challenge = MakeChallenge("service");
    const std::string text = MakeKeyProof("secret", challenge, "play.example.org");
    const auto proof = ReadKeyProof(text);
    ASSERT_TRUE(proof);
    EXPECT_EQ(proof->challenge, challenge);
    EXPECT_EQ(proof->world, "play.example.org");
    EXPECT_EQ(text.find("secret"), std::string::npos);
    EXPECT_EQ(proof->key, ReadKeyProof(MakeKeyProof("secret", "another", "world"))->key);
    EXPECT_NE(proof->key, ReadKeyProof(MakeKeyProof("Secret", challenge, "play.example.org"))->key);
}

TEST(KeyProofTest, ModifiedProofIsInvalid)
{
    const std::string text = MakeKeyProof("secret", MakeChallenge("service"), "first.example");
    std::string otherWorld = text;
    otherWorld.replace(otherWorld.find("first"), 5, "other");
    std::string flipped = text;
    flipped[text.size() - 10] = flipped[text.size() - 10] == 'A' ? 'B' : 'A';
    // The same proof in another form would count a second time.
    for (const std::string& changed : {otherWorld, flipped, text + " ", " " + text, text + " more", std::string("a b"),
                                       std::string(), text.substr(0, text.size() - 4)})
        EXPECT_FALSE(ReadKeyProof(changed)) << changed;
}

TEST(KeyProofTest, ChallengeBelongsToServiceAndExpires)
{
    const std::string challenge = MakeChallenge("service");
    EXPECT_TRUE(IsChallenge("service", challenge));
    EXPECT_FALSE(IsChallenge("another", challenge));
    EXPECT_FALSE(IsChallenge("service", ""));
    std::string later = challenge;
    ++later[challenge.find('-') + 1]; // the time until which it holds
    EXPECT_FALSE(IsChallenge("service", later));

    const UtcTime now = Clock::Get().GetUtcNow();
    Clock::Get().SetUtcNow(now + std::chrono::seconds(61));
    EXPECT_FALSE(IsChallenge("service", challenge));
    Clock::Get().SetUtcNow(now);
}

} // namespace
} // namespace lantern
