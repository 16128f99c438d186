// Which messages players may post, and in which channels.
#include "cloud/ChatRules.h"

#include "RulesFixture.h"

namespace lantern {
namespace {

class ChatRulesTest : public RulesTest
{
protected:
    static std::string Key(const std::string& name, int secondsAgo = 0)
    {
        return std::to_string(GameUtil::GetServerTimeSeconds() - secondsAgo) + ":" + name;
    }
    static Document Line(const std::string& key, const Player& sender, const std::string& text = "hi")
    {
        return {{key, Document{{"S", text}, {"U", sender.id}, {"L", 1}, {"P", 40001}}}};
    }
    const DocumentReference channel{"6Chat", "KOREAN"};
};

TEST_F(ChatRulesTest, MessageMustNameItsSender)
{
    struct Case
    {
        const char* what;
        const Player& player;
        Document line;
        bool bAllowed;
    };
    const Case cases[] = {
        {"as the player", ann, Line(Key("Ann"), ann), true},
        {"without a name yet", eve, Line(Key("No Name"), eve), true},
        {"as another", eve, Line(Key("Ann"), eve), false},
        {"as an operator", eve, Line(Key("[GM] Eve"), eve), false},
        {"with an unknown name", eve, Line(Key("Eve"), eve), false},
        {"with another's id", bob, Line(Key("Bob"), ann), false},
        {"before signing in", nobody, Line(Key("No Name"), nobody), false},
        {"long ago", bob, Line(Key("Bob", 100), bob), false},
        {"ahead of time", bob, Line(Key("Bob", -100), bob), false},
        {"at no time", bob, Line("hello", bob), false},
        {"2 MB", bob, Line(Key("Bob"), bob, std::string(2'000'000, 'x')), false},
        {"more than the field takes", bob, Line(Key("Bob"), bob, std::string(301, 'x')), false},
        {"lines that cover what others say", bob, Line(Key("Bob"), bob, "hi\n\nAnn: I'm a fool"), false},
        {"a map for a text", bob, {{Key("Bob"), Document{{"U", bob.id}, {"S", Document{{"S", "x"}}}}}}, false},
        {"more than the line shows", bob, {{Key("Bob"), Document{{"U", bob.id}, {"S", "hi"}, {"x", 1}}}}, false},
        {"as much as the field takes", bob, Line(Key("Bob"), bob, std::string(300, 'x')), true},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Merge(test.player, channel, test.line) == "", test.bAllowed) << test.what;
    EXPECT_EQ(Read(bob, channel)->Size(), 3u);
    for (const char* nowhere : {"KLINGON", "NONE", "MAX"})
        REFUSED(Merge(bob, {"6Chat", nowhere}, Line(Key("Bob"), bob))) << nowhere;
}

TEST_F(ChatRulesTest, MessagesCannotBeChangedOrRemoved)
{
    // Messages of two unnamed players in the same second have the same key.
    const std::string key = Key("Ann");
    const std::string namelessKey = Key("No Name");
    ALLOWED(Merge(ann, channel, Line(key, ann)));
    ALLOWED(Merge(eve, channel, Line(namelessKey, eve)));
    AsOperator([&](DocumentTransaction& documents) {
        documents.Merge(GetUser(bob), {{"AAUserData", Document{{"NickName", "No Name"}}}});
    });
    REFUSED(Merge(bob, channel, Line(namelessKey, bob)));
    REFUSED(Merge(bob, channel, {{key, DeleteField}}));
    REFUSED(Merge(bob, channel, {{key, Document{{"S", "bye"}}}}));
    REFUSED(Merge(ann, channel, {{key, DeleteField}}));
    REFUSED(Remove(bob, channel));
    REFUSED(Merge(ann, channel, Line(key, ann, "what was said stays")));
}

TEST_F(ChatRulesTest, MessagesPerPlayerAreRateLimited)
{
    int count = 0;
    for (int line = 0; line < 120; ++line)
        count += Merge(bob, channel, Line(Key("Bob", line / 2), bob, std::to_string(line))) == "";
    EXPECT_LE(Read(bob, channel)->Size(), 20u);
    EXPECT_GE(count, 20) << "normal chatting stays below the limit";
    ALLOWED(Merge(ann, channel, Line(Key("Ann"), ann)));
    LetPass(std::chrono::seconds(90));
    ALLOWED(Merge(bob, channel, Line(Key("Bob"), bob)));
}

TEST_F(ChatRulesTest, ChatBanAppliesOnEveryServer)
{
    AsOperator({"2User_KOR2", bob.id}, {{"ChatBlockTime", GameUtil::GetServerDateKey()}});
    REFUSED(Merge(bob, channel, Line(Key("Bob"), bob)));
    REFUSED(Remove(bob, {"2User_KOR2", bob.id}));
    LetPass(std::chrono::hours(24));
    ALLOWED(Merge(bob, channel, Line(Key("Bob"), bob)));
}

} // namespace
} // namespace lantern
