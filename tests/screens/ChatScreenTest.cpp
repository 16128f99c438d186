// Two games in one world talk to each other: what one player says, the other one reads.
#include "cloud/WorldStore.h"
#include "core/GameDate.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/documents/DocumentDatabase.h"
#include "engine/ui/InputField.h"
#include "engine/ui/KeyInput.h"
#include "engine/ui/ScrollView.h"
#include "features/events/GuideProgress.h"
#include "features/social/ChatData.h"
#include "features/social/screens/UIPopupChat.h"
#include "features/social/screens/UIPopupChatBlock.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "SecondClient.h"
#include "ui/messages/UIPopupConfirm.h"

#include <chrono>
#include <ranges>
#include <string>
#include <thread>
#include <vector>

namespace lantern {
namespace {

// The active text below the object that contains these words, or null.
const Text* FindText(const SceneObject& object, std::string_view words)
{
    if (!object.IsActiveSelf())
        return nullptr;
    if (const Text* text = object.GetComponent<Text>(); text && text->GetText().find(words) != std::string::npos)
        return text;
    for (const auto& child : object.GetChildren())
        if (const Text* text = FindText(*child, words))
            return text;
    return nullptr;
}

class ChatScreenTest : public GameFixture
{
protected:
    void SetUp() override
    {
        GameFixture::SetUp();
        SignInAsGuest();
    }

    // Chat is open to players who have finished the guide.
    void FinishGuide()
    {
        const std::string name = Player().Profile().GetNickName(); // the load replaces it
        Document player = late;
        player.Erase("Dungeon"); // the rules would refuse its ratings
        LoadPlayer(Player(), player);
        Player().Profile().SetNickName(name);
    }

    // What another game does takes real time, however fast the frames go by.
    template <class Function>
    auto WaitUntil(Function isDone)
    {
        using namespace std::chrono;
        for (const auto end = steady_clock::now() + 10min; !isDone() && steady_clock::now() < end;) {
            std::this_thread::sleep_for(2ms);
            RunFor(0.1);
        }
        return isDone();
    }
    void Finish(Task<> task)
    {
        ASSERT_TRUE(WaitUntil([&] { return task.IsDone(); }));
    }
    static Task<> EnterAsync(SecondClient& second)
    {
        co_await second.EnterAsync();
        co_await second.cloud.SetNickNameAsync("Bob", 0);
        second.cloud.Chat().Subscribe(ChatChannelType::WORLD);
    }
    static Task<> SayAsync(SecondClient& second, std::string text)
    {
        Clock::Get().Advance(1); // lines stand in the order of their seconds
        co_await second.cloud.Chat().SendAsync(ChatChannelType::WORLD, std::move(text));
    }
    const Text* WaitFor(std::string_view words)
    {
        return WaitUntil([&] { return FindText(GetScreen(), words); });
    }
    static void Write(const std::string& text)
    {
        auto& field = Opened<UIPopupChat>()->Find<InputField>("InputField");
        field.OnClick();
        KeyInput::Get().Type(text);
        KeyInput::Get().Press(EditKey::Enter);
    }
    static SceneObject& GetScreen() { return Opened<UIPopupChat>()->GetObject(); }
};

TEST_F(ChatScreenTest, MessagesOfBlockedPlayersAreHidden)
{
    FinishGuide();
    Open<UIPopupChat>();
    SecondClient bob(folder);
    Finish(EnterAsync(bob));
    Finish(SayAsync(bob, "Boo"));
    const Text* plain = WaitFor("Boo");
    ASSERT_TRUE(plain);
    const float height = plain->GetTextSize().y;

    Finish(SayAsync(bob, "<size=90>Ha!"));
    const Text* tagged = WaitFor("<size=90>Ha!");
    ASSERT_TRUE(tagged);
    EXPECT_EQ(tagged->GetTextSize().y, height) << "tags of others are letters";

    tagged->GetObject().GetParent()->GetComponent<Button>()->OnClick();
    ASSERT_TRUE(Opened<UIPopupChatBlock>());
    Opened<UIPopupChatBlock>()->Find("btnBlock").GetComponent<Button>()->OnClick();
    RunFor(0.5);
    Finish(SayAsync(bob, "Still there?"));
    Write("Peace and quiet"); // comes with all that was said before
    EXPECT_TRUE(WaitFor("Peace and quiet"));
    EXPECT_FALSE(FindText(GetScreen(), "Still there?"));
    const ChatEntry& heard = bob.player.Chat().GetChannel(ChatChannelType::WORLD).back();
    EXPECT_TRUE(WaitUntil([&] { return heard.text == "Peace and quiet"; })) << heard.text;
}

TEST_F(ChatScreenTest, NewMessagesInFullChannelDontMoveTheOneThatIsRead)
{
    const auto addMessage = [](int number) {
        Player().Chat().AddMessage(ChatChannelType::WORLD, {.time = GameUtil::GetServerTimeSeconds() + number,
                                                            .nickName = "Bob",
                                                            .text = "Lamp " + std::to_string(number),
                                                            .userId = "bob"});
    };
    Open<UIPopupChat>();
    ASSERT_TRUE(WaitUntil([] { return Player().Chat().IsUpdated(); }));
    int number = 0;
    while (Player().Chat().GetChannel(ChatChannelType::WORLD).front().text != "Lamp 1")
        addMessage(++number);
    RunFor(1);
    auto& list = *GetScreen().Find("Scroll View")->GetComponent<ScrollView>();
    list.SetScroll(list.GetMaxScroll() / 2);
    const float before = FindText(GetScreen(), "Lamp 25")->GetObject().GetCanvasPosition().y;
    for (int i = 0; i < 5; ++i)
        addMessage(++number);
    RunFor(1);
    EXPECT_NEAR(FindText(GetScreen(), "Lamp 25")->GetObject().GetCanvasPosition().y, before, 1);
}

TEST_F(ChatScreenTest, UnfinishedGuideOrMutePreventsSending)
{
    Open<UIPopupChat>();
    const auto isRefused = [&](TextId reason) {
        Write("Hear, hear");
        const std::string said = GetText(reason).substr(0, GetText(reason).find('{'));
        const bool bSaid = WaitUntil([&] { return FindText(Scene::Get().GetRoot(), said); });
        RunFor(10);
        EXPECT_FALSE(FindText(*GetScreen().Find("Scroll View"), "Hear, hear"));
        auto& field = Opened<UIPopupChat>()->Find<InputField>("InputField");
        EXPECT_EQ(field.GetText(), "Hear, hear") << "unsent text is kept";
        field.SetText("");
        return bSaid;
    };
    EXPECT_TRUE(isRefused(TextId::FinishGuideFirst));
    FinishGuide();
    const auto mute = [&](const Value& lastDay) { // as operators do during the game
        DocumentDatabase(folder / "world.db", MakeWorldWithoutBots()).Write([&](DocumentTransaction& documents) {
            documents.Merge(Cloud().GetUserDocument(), {{"ChatBlockTime", lastDay}});
        });
    };
    mute(GameUtil::GetServerDateKey());
    EXPECT_TRUE(isRefused(TextId::ChatBannedUntil));

    // The player has begun another message meanwhile.
    Write("Hear, hear");
    auto& field = Opened<UIPopupChat>()->Find<InputField>("InputField");
    field.SetText("Oyez");
    EXPECT_TRUE(WaitUntil([&] { return !FindText(*GetScreen().Find("Scroll View"), "Hear, hear"); }));
    EXPECT_EQ(field.GetText(), "Oyez");
    field.SetText("");
    Open<UIPopupChat>();
    EXPECT_EQ(field.GetText(), "Hear, hear");

    mute(DeleteField);
    Write("Hear, hear");
    EXPECT_TRUE(WaitFor("Hear, hear"));
}

// While its chat is open, the guild removes the player.
class LostGuildChatTest : public ChatScreenTest
{
protected:
    void SetUp() override
    {
        ChatScreenTest::SetUp();
        FinishGuide();
        SecondClient bob(folder);
        Finish(EnterAsync(bob));
        ASSERT_TRUE(Await(bob.CreateGuildAsync()));
        ASSERT_EQ(Await(Cloud().Guild().JoinAsync("Owls")), GuildDocuments::JoinResult::Joined);
        Player().Chat().SetShownChannel(ChatChannelType::GUILD);
        field = &Open<UIPopupChat>()->Find<InputField>("InputField");
        ASSERT_TRUE(Await(bob.cloud.Guild().LoadAsync()));
        ASSERT_TRUE(Await(bob.cloud.Guild().RemoveMemberAsync(Player().GetUserServerKey())));
    }

    InputField* field = nullptr;
};

TEST_F(LostGuildChatTest, RefusedMessageIsNotOfferedToWorld)
{
    Write("Meet me at the old oak");
    EXPECT_TRUE(WaitUntil([] { return Player().Chat().GetShownChannel() == ChatChannelType::WORLD; }));
    RunFor(1);
    EXPECT_EQ(field->GetText(), "");
    Open<UIPopupChat>();
    EXPECT_EQ(field->GetText(), "");
}

TEST_F(LostGuildChatTest, DraftIsNotOfferedToWorld)
{
    field->SetText("Meet me at the old oak");
    UIManager::Instance().CloseScreens();
    EXPECT_FALSE(Await(Cloud().Guild().LoadAsync())); // as after a match
    Open<UIPopupChat>();
    EXPECT_EQ(field->GetText(), "");
}

TEST_F(LostGuildChatTest, MessageIsNotSentToWorld)
{
    EXPECT_FALSE(Await(Cloud().Guild().LoadAsync()));
    Opened<UIPopupConfirm>()->OnClickEsc(); // which says it
    Write("Meet me at the old oak");
    RunFor(5);
    EXPECT_FALSE(FindText(*GetScreen().Find("Scroll View"), "Meet me"));
    EXPECT_EQ(field->GetText(), "");
}

TEST_F(ChatScreenTest, MessagesWaitVisiblyDuringOutageAndKeepTheirOrder)
{
    FinishGuide();
    const auto& chat = *Open<UIPopupChat>();
    const std::vector<std::string> lines = {"Lamp 1", "Lamp 2", "Lamp 3", "Lamp 4", "Lamp 5", "Lamp 6"};
    const auto getLines = [&](bool bWaiting) {
        std::vector<std::string> shown;
        for (const auto& row : chat.Find("Scroll View/Viewport/Content").GetChildren() | std::views::reverse)
            if (const std::string& text = row->Find("Text")->GetComponent<Text>()->GetText();
                row->IsActiveSelf() && text.starts_with("Lamp") && row->Find("Icon")->IsActiveSelf() == bWaiting)
                shown.push_back(text);
        return shown;
    };
    DuringOutage([&] {
        for (const std::string& line : lines) {
            Write(line);
            EXPECT_EQ(getLines(true).size(), static_cast<size_t>(&line - lines.data()) + 1);
            RunWithoutStore(30);
        }
        EXPECT_EQ(getLines(true), lines);
    });
    EXPECT_TRUE(WaitUntil([&] { return getLines(true).empty(); }));
    RunFor(1); // the channel's document arrives, too
    EXPECT_EQ(getLines(false), lines);
}

} // namespace
} // namespace lantern
