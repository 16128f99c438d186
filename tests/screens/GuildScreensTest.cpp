// The guild screens from the founding of a guild on, for its master and for an applicant.
#include "app/title/UIPopupAccountDelete.h"
#include "cloud/Collections.h"
#include "cloud/WorldStore.h"
#include "core/constants/Social.h"
#include "core/GameDate.h"
#include "core/TextId.h"
#include "engine/device/Clock.h"
#include "engine/documents/DocumentDatabase.h"
#include "engine/ui/InputField.h"
#include "engine/ui/PointerInput.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/guild/screens/GuildMemberPicker.h"
#include "features/guild/screens/UIPopupGuild.h"
#include "features/guild/screens/UIPopupGuildCreate.h"
#include "features/guild/screens/UIPopupGuildDungeonBoss.h"
#include "features/guild/screens/UIPopupGuildDungeonWar.h"
#include "features/guild/screens/UIPopupGuildDungeonWarMemberInfo.h"
#include "features/guild/screens/UIPopupGuildJoin.h"
#include "features/guild/screens/UIPopupGuildJoinInfo.h"
#include "features/guild/screens/UIPopupGuildRankingReward.h"
#include "features/social/ChatData.h"
#include "features/social/screens/UIPopupChat.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "SecondClient.h"
#include "ui/messages/UIPopupConfirm.h"

#include <functional>

namespace lantern {
namespace {

class GuildScreensTest : public GameFixture
{
protected:
    void Tap(const View& screen, std::string_view path)
    {
        screen.Find<Button>(path).OnClick();
        RunFor(1);
    }
    void SayYes() { Tap(*Opened<UIPopupConfirm>(), "YesNo/BtnYes"); }

    // The parts of the rows that a list shows.
    static std::vector<std::string> GetRows(const View& screen, std::string_view list, std::string_view part)
    {
        std::vector<std::string> texts;
        for (const auto& row : screen.Find(list).GetChildren())
            if (row->IsActiveSelf())
                texts.push_back(row->Find(part)->GetComponent<Text>()->GetText());
        return texts;
    }
    static std::string GetText(std::string_view path) { return Opened<UIPopupGuild>()->Find<Text>(path).GetText(); }
};

TEST_F(GuildScreensTest, OpenScreenRefreshesAtDayChange)
{
    SignInAsGuest();
    RunFor(2);
    Player().Profile().SetGoods(GoodsType::GUILD_DUNGEON_TICKET, 0);
    const auto& tickets = Open<UIPopupGuildDungeonBoss>()->Find<Text>("Tab2/Ticket/TextTicket");
    EXPECT_EQ(tickets.GetText(), "0/1");
    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::days(1));
    RunFor(2);
    EXPECT_EQ(tickets.GetText(), "1/1");
}

TEST_F(GuildScreensTest, GuildFromCreationToExpulsion)
{
    SignInAsGuest();
    EXPECT_TRUE(Await(Cloud().SetNickNameAsync("Ann", 0)));
    Player().Profile().SetGoods(GoodsType::CRYSTAL, GameConstants::GuildCreateCost);
    auto& create = *Open<UIPopupGuildCreate>();
    create.Find<InputField>("GuildName/InputField").SetText("Owls");
    Tap(create, "JoinType/Tab/Tab2"); // by approval
    Tap(create, "BtnCreate");
    SayYes();
    ASSERT_NE(Opened<UIPopupGuild>(), nullptr);
    EXPECT_EQ(Opened<UIPopupGuildCreate>(), nullptr);
    EXPECT_EQ(GetText("Tab1/TopInfo/TextName"), "Lv.1 Owls");

    SecondClient bob(folder);
    Await(bob.EnterAsync());
    EXPECT_EQ(Await(bob.cloud.Guild().JoinAsync("Owls")), GuildDocuments::JoinResult::Waiting);

    EXPECT_EQ(GetText("Tab1/MidInfo/TextMemberList"), "1/5");
    Tap(*Opened<UIPopupGuild>(), "Tab1/btnApproval");
    auto& requests = *Opened<UIPopupGuildApprovalWaiting>();
    constexpr std::string_view List = "Scroll View/Viewport/Content";
    ASSERT_EQ(GetRows(requests, List, "TextName").size(), 1u);
    Tap(requests.Find(List).GetChildren().back()->GetOrAddComponent<View>(), "BtnApproval");
    SayYes();
    EXPECT_TRUE(GetRows(requests, List, "TextName").empty());
    requests.OnClickEsc();
    EXPECT_EQ(GetText("Tab1/MidInfo/TextMemberList"), "2/5");
    EXPECT_TRUE(Await(bob.cloud.Guild().LoadAsync()));

    // Checking in counts once, for the player and for the guild.
    constexpr std::string_view Members = "Tab1/Scroll View/Viewport/Content";
    const View& own = Opened<UIPopupGuild>()->Find(Members).GetChildren()[1]->GetOrAddComponent<View>();
    own.Find<Button>("btnAttend").OnClick();
    own.Find<Button>("btnAttend").OnClick();
    RunFor(1);
    EXPECT_EQ(Player().Profile().GetGoods(GoodsType::GUILD_COIN), 500);
    EXPECT_EQ(GetText("Tab1/TopInfo/EXP/Text"), "5.00%");
    EXPECT_EQ(GetRows(*Opened<UIPopupGuild>(), Members, "TextRating").front(), "Rating 500");

    // After handing over the guild, the former master has no rights left.
    Tap(*Opened<UIPopupGuild>(), "Tab1/btnDelegate");
    Tap(Opened<UIPopupGuildMasterDelegate>()->Find(List).GetChildren().back()->GetOrAddComponent<View>(),
        "BtnDelegate");
    SayYes();
    EXPECT_EQ(Opened<UIPopupGuildMasterDelegate>(), nullptr);
    EXPECT_FALSE(Opened<UIPopupGuild>()->Find("Tab1/btnKickOut").IsActiveSelf());

    // After the new master removes the player, the next load closes the screen and shows a message in front.
    Await(bob.cloud.Guild().LoadAsync());
    EXPECT_TRUE(Await(bob.cloud.Guild().RemoveMemberAsync(Player().GetUserServerKey())));
    Await(OpenGuildAsync());
    EXPECT_EQ(Opened<UIPopupGuild>(), nullptr);
    RunFor(1);
    EXPECT_EQ(PointerInput::FindTarget({})->GetName(), "UIPopupConfirm");
    EXPECT_TRUE(Player().Guild().HasLeftToday());
}

TEST_F(GuildScreensTest, RewardCountsTheWeekThatEndedWhileTheGuildWasOpen)
{
    SignInAsGuest();
    CreateGuild();
    Player().GuildWar().AddRating(500);
    Await(Cloud().Guild().SaveMemberAsync());
    const auto& guild = *Open<UIPopupGuild>();
    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::days(7));
    RunFor(2);
    for (const char* button : {"Tab/Tab4", "TabSub/Tab2", "Tab4/MyRanking/btn"})
        Tap(guild, button);
    const auto& reward = *Opened<UIPopupGuildRankingReward>();
    EXPECT_EQ(reward.Find<Text>("TopInfo/TextRating2").GetText(), "Your rating: 500");
    EXPECT_TRUE(reward.Find("Reward/Noti").IsActiveSelf());

    // The world ranks the guilds once more after the end of the week.
    DocumentDatabase(folder / "world.db", MakeWorldWithoutBots()).Write([](DocumentTransaction& documents) {
        const std::string week = fmt::format("Ranking_{}", GameUtil::GetWeekKey(1));
        documents.Merge({OfGroup(Collections::GuildRanking, ServerType::GLO2), week},
                        {{"0", Document{{"Rank", 1}, {"GuildName", "Owls"}}}});
    });
    const double crystals = Player().Profile().GetGoods(GoodsType::CRYSTAL);
    Tap(reward, "Reward");
    EXPECT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), crystals + 31000);
}

TEST_F(GuildScreensTest, WarMapShowsNextOpponentAfterMidnight)
{
    SignInAsGuest();
    CreateGuild();
    const auto& map = *Open<UIPopupGuildDungeonWar>();
    RunFor(2);
    constexpr const char* Defender = "Map/Item/UIPopupGuildDungeonWarItem (1)";
    Tap(map, Defender);
    ASSERT_TRUE(Opened<UIPopupGuildDungeonWarMemberInfo>());
    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::days(1));
    RunFor(2);
    EXPECT_EQ(Player().GuildWar().GetOpponent().GetMemberAt(0)->GetDay(), GameUtil::GetServerDateKey());
    Tap(*Opened<UIPopupGuildDungeonWarMemberInfo>(), "btnEnter");
    EXPECT_FALSE(Opened<UIPopupGuildDungeonWarMemberInfo>()) << "yesterday's";
    Tap(map, Defender);
    EXPECT_TRUE(Opened<UIPopupGuildDungeonWarMemberInfo>());
}

TEST_F(GuildScreensTest, RemovedMemberCannotAttack)
{
    SignInAsGuest();
    SecondClient bob(folder);
    Await(bob.EnterAsync());
    EXPECT_TRUE(Await(bob.CreateGuildAsync()));
    EXPECT_EQ(Await(Cloud().Guild().JoinAsync("Owls")), GuildDocuments::JoinResult::Joined);
    Player().Profile().SetGoods(GoodsType::GUILD_DUNGEON_WAR_TICKET, 1);
    const auto& map = *Open<UIPopupGuildDungeonWar>();
    RunFor(2);
    Tap(map, "Map/Item/UIPopupGuildDungeonWarItem (1)");
    Await(bob.cloud.Guild().LoadAsync());
    EXPECT_TRUE(Await(bob.cloud.Guild().RemoveMemberAsync(Player().GetUserServerKey())));
    Tap(*Opened<UIPopupGuildDungeonWarMemberInfo>(), "btnEnter");
    EXPECT_FALSE(BattleModeManager::Get().IsInDungeon());
    EXPECT_TRUE(Opened<UIPopupConfirm>()) << "says that the player was removed";
    EXPECT_FALSE(Opened<UIPopupGuildDungeonWar>());
}

TEST_F(GuildScreensTest, MasterLearnsThatDeletingProgressDissolvesGuild)
{
    SignInAsGuest();
    EXPECT_TRUE(Await(Cloud().SetNickNameAsync("Ann", 0)));
    CreateGuild();
    auto& screen = *Open<UIPopupAccountDelete>();
    screen.Find<InputField>("InputField").SetText("Ann");
    Tap(screen, "YesNo/BtnYes");
    const auto& question = Opened<UIPopupConfirm>()->Find<Text>("Message");
    EXPECT_EQ(question.GetText(), lantern::GetText(TextId::AskDissolveGuild));
    SayYes();
    EXPECT_EQ(question.GetText(), lantern::GetText(TextId::AskDeleteAccount));
}

// The open screens still show the player as an applicant.
TEST_F(GuildScreensTest, AcceptedPlayerLeavesOutdatedScreens)
{
    SignInAsGuest();
    SecondClient bob(folder);
    Await(bob.EnterAsync());
    EXPECT_TRUE(Await(bob.CreateGuildAsync(GuildJoinType::APPROVAL)));

    constexpr const char* Request = "Scroll View/Viewport/Content";
    const auto openRequest = [&] {
        Tap(Opened<UIPopupGuildJoin>()->Find(Request).GetChildren()[1]->GetOrAddComponent<View>(), "btnInfo");
    };
    struct Case
    {
        const char* name;
        std::function<void()> before; // the request is accepted
        std::function<void()> after;
    };
    const Case cases[] = {
        {"refresh", [] {}, [&] { Tap(*Opened<UIPopupGuildJoin>(), "GuildSearch/btnRefresh"); }},
        {"the own request", [] {}, openRequest},
        {"taking it back", openRequest, [&] { Tap(*Opened<UIPopupGuildJoinInfo>(), "Info/btnJoin"); }},
    };
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testCase.name);
        EXPECT_EQ(Await(Cloud().Guild().JoinAsync("Owls")), GuildDocuments::JoinResult::Waiting);
        Await(OpenGuildAsync());
        RunFor(1);
        testCase.before();
        Await(bob.cloud.Guild().LoadAsync());
        EXPECT_TRUE(Await(bob.cloud.Guild().AcceptAsync(Player().GetUserServerKey())));
        testCase.after();
        RunFor(1);
        EXPECT_NE(Opened<UIPopupGuild>(), nullptr);
        EXPECT_EQ(Opened<UIPopupGuildJoin>(), nullptr);
        EXPECT_TRUE(Await(Cloud().Guild().QuitAsync()));
        Player().Guild().SetQuitDate(0); // as if it were tomorrow
    }

    EXPECT_EQ(Await(Cloud().Guild().JoinAsync("Owls")), GuildDocuments::JoinResult::Waiting);
    auto& chat = *Open<UIPopupChat>();
    Tap(chat, "Tab/Tab2");
    EXPECT_EQ(Player().Chat().GetShownChannel(), ChatChannelType::WORLD);
    Await(bob.cloud.Guild().LoadAsync());
    EXPECT_TRUE(Await(bob.cloud.Guild().AcceptAsync(Player().GetUserServerKey())));
    Tap(chat, "Tab/Tab2");
    EXPECT_EQ(Player().Chat().GetShownChannel(), ChatChannelType::GUILD);
}

} // namespace
} // namespace lantern
