// Chat channels loaded from their documents, and the filter for forbidden words.
#include "core/GameDate.h"
#include "features/social/ChatData.h"
#include "features/social/ForbiddenWords.h"
#include "player/PlayerProfile.h"
#include "PlayerFixture.h"

#include <fmt/format.h>

namespace lantern {
namespace {

class RecordingChatHost : public PlayerHost
{
public:
    void ShowMessageGM(std::string text, double) override { messages += text + " "; }
    void ShowQuitMessage(std::string) override { messages += "(closed) "; }
    std::string messages;
};

class ChatTest : public PlayerFixture
{
protected:
    static void Add(Document& channel, std::int64_t time, const std::string& user, const std::string& text)
    {
        channel.Set(fmt::format("{}:{}", time, user),
                    Document{{"P", 40002}, {"L", 7}, {"S", text}, {"U", "id-" + user}});
    }
    std::string Read(ChatChannelType type = ChatChannelType::WORLD) const
    {
        std::string texts;
        for (const ChatEntry& entry : player.Chat().GetChannel(type))
            texts += entry.text.empty() ? "" : entry.text + " ";
        return texts;
    }
};

TEST_F(ChatTest, NewestFiftyMessagesAreSortedByTime)
{
    ChatData& chat = player.Chat();
    Document channel;
    Add(channel, 30, "ann", "c");
    Add(channel, 9, "bob", "a"); // after the first one by name
    Add(channel, 20, "ann", "b");
    chat.ApplyMessages(ChatChannelType::WORLD, channel);
    EXPECT_EQ(Read(), "a b c ");
    EXPECT_EQ(chat.GetChannel(ChatChannelType::WORLD).back().nickName, "ann");

    // Each document contains all earlier messages.
    Add(channel, 20, "cat", "b2");
    channel.Set("no time", Document{{"S", "x"}});
    channel.Set("40:two:colons", Document{{"P", 1}, {"L", 1}, {"S", "x"}});
    channel.Set("40:dan", Document{{"S", "no level"}});
    chat.ApplyMessages(ChatChannelType::WORLD, channel);
    EXPECT_EQ(Read(), "a b b2 c ");

    for (int time = 101; time <= 150; ++time)
        Add(channel, time, "eve", std::to_string(time));
    chat.ApplyMessages(ChatChannelType::WORLD, channel);
    EXPECT_EQ(chat.GetChannel(ChatChannelType::WORLD).front().text, "101");
    EXPECT_EQ(chat.GetChannel(ChatChannelType::WORLD).back().text, "150");
    EXPECT_EQ(Read(ChatChannelType::GUILD), "");
}

TEST_F(ChatTest, MessagesOfBlockedPlayersAreHidden)
{
    player.Chat().GetBlockList().push_back({"id-bob", "bob"});
    Document channel;
    Add(channel, 1, "ann", "a");
    Add(channel, 2, "bob", "b");
    player.Chat().ApplyMessages(ChatChannelType::WORLD, channel);
    EXPECT_EQ(Read(), "a ");
}

TEST_F(ChatTest, OldOperatorMessagesAreIgnored)
{
    RecordingChatHost chatHost;
    player.SetHost(&chatHost);
    const auto announce = [&](std::int64_t secondsAgo, const char* text) {
        Document channel;
        Add(channel, GameUtil::GetServerTimeSeconds() - secondsAgo, "GM", text);
        player.Chat().ApplyMessages(ChatChannelType::SYSTEM, channel);
    };
    player.SetLoaded(true);
    announce(5, "old");
    announce(4, "new");
    announce(-5, "early");
    announce(9, "GameEnd");
    player.Profile().SetNickName("Ann[GM]");
    announce(0, "GameEnd");
    EXPECT_TRUE(player.IsLoaded());
    player.Profile().SetNickName("Ann");
    announce(0, "GameEnd");
    EXPECT_FALSE(player.IsLoaded());
    EXPECT_EQ(chatHost.messages, "new (closed) ");
    player.SetHost(nullptr);
}

TEST_F(ChatTest, CommonWordsAreNotForbidden)
{
    constexpr std::pair<LanguageType, std::string_view> Words[] = {
        {LanguageType::ENG, "afk kafka skyscraper saltwater swanky assassin classic"},
        {LanguageType::KOR, "처음부터 다음부터 미니미"},
        {LanguageType::JAP, "やくそく"},
    };
    for (const auto& [language, text] : Words)
        for (const std::string_view word : GetForbiddenWords(language))
            EXPECT_FALSE(text.find(word) != std::string_view::npos) << word;
}

TEST_F(ChatTest, ForbiddenWordsAreMasked)
{
    const ChatData& chat = player.Chat();
    const std::string four(GetForbiddenWords(LanguageType::ENG)[33]);
    const std::string longest(GetForbiddenWords(LanguageType::ENG).front());
    ASSERT_EQ(four.size(), 4u);
    EXPECT_EQ(chat.MaskWords("a" + four + "b " + four), "a****b ****");
    EXPECT_EQ(chat.MaskWords(longest + "!"), "**!");
    EXPECT_TRUE(chat.HasForbiddenWord("x" + four));
    EXPECT_FALSE(chat.HasForbiddenWord("Lantern"));
    EXPECT_TRUE(GetForbiddenWords(LanguageType::Thai).empty());

    Tables().Load(LanguageType::KOR);
    PlayerData korean;
    korean.ResetAll();
    EXPECT_EQ(korean.Chat().MaskWords("ㅗ " + std::string(GetForbiddenWords(LanguageType::KOR).front())), "* **");
    Tables().Load(LanguageType::ENG);
}

} // namespace
} // namespace lantern
