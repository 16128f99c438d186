// Bots fill a new world with opponents, rankings, guilds and chat.
#include "cloud/BotActivity.h"

#include "cloud/WorldBots.h"
#include "CloudFixture.h"
#include "core/GameDate.h"
#include "features/arena/ArenaOpponentList.h"
#include "features/arena/RankingService.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/social/ForbiddenWords.h"

#include <algorithm>
#include <set>
#include <utf8proc.h>

namespace lantern {
namespace {

class BotActivityTest : public CloudFixture
{
protected:
    TestClient MakeClient(ServerType server)
    {
        return TestClient(folder.path, std::string(EnumName(server)), MakeGameWorld());
    }
    void LetTimePass(std::chrono::hours time)
    {
        Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + time);
        DocumentDatabase database(folder.path / "world.db", MakeGameWorld());
        RunMaintenanceNow(database, MakeGameWorld());
    }
};

TEST_F(BotActivityTest, EveryServerHasBotOpponents)
{
    for (const ServerType server : {ServerType::KOR1, ServerType::GLO2}) {
        TestClient client = MakeClient(server);
        ASSERT_TRUE(client.SignIn(server));
        for (const int rating : {150, 1000, 2500}) {
            client.player.Dungeons().GetDungeonRecord(BattleType::ARENA).SetValue(0, rating);
            client.player.Dungeons().GetDungeonRecord(BattleType::ARENA_GLOBAL).SetValue(0, rating);
            EXPECT_GE(Finish(client.cloud.Arena().QueryByRatingAsync(BattleType::ARENA, 300)).size(), 4u) << rating;
            EXPECT_GE(Finish(client.cloud.Arena().QueryByRatingAsync(BattleType::ARENA_GLOBAL, 300)).size(), 4u);
        }
        for (const BattleType ranking :
             {BattleType::LOBBY_STAGE_BOSS, BattleType::WORLDBOSS, BattleType::ARENA, BattleType::ARENA_GLOBAL}) {
            Finish(client.player.Rankings().LoadRankingAsync(ranking));
            const std::vector<RankingEntry>& entries = client.player.Rankings().GetRanking(ranking);
            ASSERT_GE(entries.size(), 45u) << EnumName(ranking);
            const auto page = Finish(client.cloud.GetUserChatInfoAsync(entries[0].GetUserId(), entries[0].GetServer()));
            ASSERT_TRUE(page) << "the name opens a player's page";
            EXPECT_EQ(page->GetMap("AAUserData").Get<std::string>("NickName", ""), entries[0].GetName());
            EXPECT_GT(page->GetMap("Char").Size(), 5u);
        }
    }
}

TEST_F(BotActivityTest, NewPlayersSeeEachOtherInTheRanking)
{
    TestClient ann(folder.path, "ann", MakeGameWorld());
    TestClient bob(folder.path, "bob", MakeGameWorld());
    ASSERT_TRUE(ann.SignIn(ServerType::GLO2) && bob.SignIn(ServerType::GLO2));
    LetTimePass(std::chrono::hours(1));
    Finish(ann.player.Rankings().LoadRankingAsync(BattleType::LOBBY_STAGE_BOSS));
    const std::vector<RankingEntry>& entries = ann.player.Rankings().GetRanking(BattleType::LOBBY_STAGE_BOSS);
    for (const TestClient* client : {&ann, &bob})
        EXPECT_EQ(std::ranges::count(entries, client->player.Profile().GetUserId(), &RankingEntry::GetUserId), 1);
}

TEST_F(BotActivityTest, BotGuildsAcceptMembersAndFightWars)
{
    TestClient client = MakeClient(ServerType::EUR1);
    ASSERT_TRUE(client.SignIn(ServerType::EUR1));
    const std::vector<GuildInfo> guilds = Finish(client.cloud.Guild().LoadJoinListAsync());
    EXPECT_GE(guilds.size(), 5u);
    for (const GuildInfo& guild : guilds)
        EXPECT_LE(guild.GetLevel(), GameConstants::GuildLevelLimit);
    const auto approval = std::ranges::find(guilds, GuildJoinType::APPROVAL, &GuildInfo::GetJoinType);
    ASSERT_NE(approval, guilds.end());
    EXPECT_GT(approval->CountApprovalWaiting(), 0);

    // A bot that is guild master accepts applicants after a while.
    EXPECT_EQ(Finish(client.cloud.Guild().JoinAsync(approval->GetGuildName())), GuildDocuments::JoinResult::Waiting);
    LetTimePass(std::chrono::hours(1));
    EXPECT_TRUE(Finish(client.cloud.Guild().VisitAsync()));
    EXPECT_TRUE(Finish(client.cloud.GuildWar().VisitAsync()));
    EXPECT_EQ(client.player.GuildWar().GetOpponent().GetMembers().size(), 10u);

    // Weeks later, on a Tuesday, the guild is still there, with the same master and another war.
    LetTimePass(std::chrono::hours(24 * 18));
    ASSERT_TRUE(Finish(client.cloud.Guild().VisitAsync()));
    EXPECT_EQ(client.player.GuildWar().GetMyGuildMember()->GetMemberGradeType(), GuildGrade::NORMAL);
    EXPECT_TRUE(Finish(client.cloud.GuildWar().VisitAsync()));
    EXPECT_EQ(client.player.GuildWar().GetOpponent().GetMembers().size(), 10u);
    Finish(client.cloud.Guild().LoadRankingAsync(GuildRankingType::THIS_WEEK));
    EXPECT_EQ(client.player.GuildWar().Ranking().GetList(GuildRankingType::THIS_WEEK).size(), 7u);
}

TEST_F(BotActivityTest, BotGuildsAreLoweredToLevelLimit)
{
    TestClient client = MakeClient(ServerType::EUR1);
    ASSERT_TRUE(client.SignIn(ServerType::EUR1));
    const auto read = [&] { return Finish(client.cloud.Guild().ReadAsync("Lamplighters")).value(); };
    const int members = read().CountJoinedMembers();
    Write({"7Guild", "Lamplighters"}, {{"GuildData", Document{{"Level", 16}}}});
    const int places = read().GetMaxMembers();
    for (int visit = 0; visit < 2; ++visit) {
        LetTimePass(std::chrono::hours(1));
        EXPECT_EQ(read().GetLevel(), GameConstants::GuildLevelLimit);
        EXPECT_EQ(read().GetMaxMembers() - read().CountJoinedMembers(), places - members) << "as many are open";
    }
}

TEST_F(BotActivityTest, BotsPostInQuietChannels)
{
    TestClient client = MakeClient(ServerType::GLO2);
    ASSERT_TRUE(client.SignIn(ServerType::GLO2));
    for (const ChatCountry country : EnumMembers<ChatCountry>()) {
        const DocumentReference channel{"6Chat", std::string(EnumName(country))};
        const std::size_t before = Read(channel).Size();
        EXPECT_GE(before, 10u);
        LetTimePass(std::chrono::hours(1));
        const Document messages = Read(channel);
        EXPECT_EQ(messages.Size(), before + 1);
        const Document& newest = *std::prev(messages.end())->value.As<Document>();
        const auto server = static_cast<ServerType>(newest.Get<std::int64_t>("A", 0));
        EXPECT_TRUE(Finish(client.cloud.GetUserChatInfoAsync(newest.Get<std::string>("U", ""), server)))
            << "the name opens a player's page";
    }
}

TEST_F(BotActivityTest, BotNamesAreValidAndUnique)
{
    std::set<std::string> names;
    for (const Bot& bot : GetBots())
        names.insert(LowerName(bot.name));
    EXPECT_EQ(names.size(), 100u) << "each name belongs to one";
    for (const BotGuild& guild : GetBotGuilds())
        EXPECT_TRUE(names.insert(LowerName(guild.name)).second);

    for (const std::string& name : names) {
        for (const LanguageType language : EnumMembers<LanguageType>())
            for (const std::string_view word : GetForbiddenWords(language))
                EXPECT_EQ(name.find(word), name.npos) << name << " contains " << word;
        int length = 0;
        const auto* letters = reinterpret_cast<const utf8proc_uint8_t*>(name.data());
        for (utf8proc_int32_t letter = 0; *letters; ++length) {
            letters += utf8proc_iterate(letters, -1, &letter);
            const auto category = utf8proc_category(letter);
            EXPECT_TRUE(category <= UTF8PROC_CATEGORY_LO || category == UTF8PROC_CATEGORY_ND) << name;
        }
        EXPECT_TRUE(length >= 2 && length <= 12) << name;
    }
    for (const std::string& taken : Tables().GetNickNameList())
        EXPECT_FALSE(names.contains(LowerName(taken))) << taken;
}

} // namespace
} // namespace lantern
