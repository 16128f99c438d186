// Opponents for the arenas, and the rankings.
#include "core/constants/Party.h"
#include "features/arena/ArenaOpponentList.h"
#include "features/arena/RankingService.h"
#include "features/dungeons/DungeonDataSet.h"
#include "player/PlayerProfile.h"
#include "PlayerFixture.h"

#include <map>

namespace lantern {
namespace {

// A world with a few players in it.
class WorldHost : public RecordingHost
{
public:
    using RecordingHost::RecordingHost;

    Task<std::vector<Document>> QueryOpponentsAsync(BattleType, int gap) override
    {
        gaps.push_back(gap);
        std::vector<Document> found;
        for (int number = 0; number < (gap < enoughFrom ? 3 : 4); ++number)
            found.push_back({{"1NickName", number == 0 ? "Me" : "P" + std::to_string(number)}, {"2Rating", 700.5}});
        co_return found;
    }
    std::vector<ArenaUserCharEntry> GetTeam(std::optional<int> deck) override
    {
        std::vector<ArenaUserCharEntry> party(3);
        party[2].SetCharId(deck ? 40001 + *deck : 40005);
        party[2].SetStat(StatType::ATTACK, 1e6);
        party[2].SetStat(StatType::HIT, 130);
        return party;
    }
    Task<std::optional<Document>> ReadRankingAsync(BattleType, std::string name) override
    {
        const auto found = rankings.find(name);
        co_return found != rankings.end() ? std::optional(found->second) : std::nullopt;
    }

    int enoughFrom = 0;
    std::vector<int> gaps;
    std::map<std::string, Document> rankings;
};

class ArenaTest : public PlayerFixture
{
protected:
    ArenaTest()
    {
        player.SetHost(&world);
        player.Profile().SetNickName("Me");
        player.Profile().SetUserId("me");
        player.SetServerType(ServerType::EUR1);
    }
    ~ArenaTest() override { player.SetHost(nullptr); }

    WorldHost world{player};
};

TEST_F(ArenaTest, SearchWidensUntilFourOpponentsAreFound)
{
    struct Case
    {
        double rating;
        int enoughFrom;
        std::vector<int> gaps;
    };
    for (const Case& entry : {Case{700, 0, {300}},
                              {700, 2000, {300, 1000, 2000}},
                              {10000, 0, {600}},
                              {700, 99999, {300, 1000, 2000, 3000, 4000, 5000, 6000, 7000, 8000, 9000, 10000}}}) {
        player.ArenaOpponents().Init();
        player.Dungeons().GetDungeonRecord(BattleType::ARENA).SetValue(0, entry.rating);
        world.enoughFrom = entry.enoughFrom;
        world.gaps.clear();
        player.ArenaOpponents().Search();
        EXPECT_EQ(world.gaps, entry.gaps);
        const auto& found = player.ArenaOpponents().GetEntries();
        EXPECT_EQ(found.size(), entry.enoughFrom == 99999 ? 2u : 3u); // never the player
        EXPECT_EQ(found.front().GetRating(), 700);
    }
}

TEST_F(ArenaTest, WithoutOpponentsAWeakCopyOfOwnPartyIsUsed)
{
    ArenaOpponentList& opponents = player.ArenaGlobalOpponents();
    opponents.EnsureOpponent();
    opponents.EnsureOpponent();
    ASSERT_EQ(opponents.GetEntries().size(), 1u);
    const ArenaUserEntry& opponent = opponents.GetFirst();
    EXPECT_GE(opponent.GetRating(), 0);
    for (int round = 0; round < GameConstants::ArenaDeckCount; ++round)
        EXPECT_EQ(opponent.GetTeam(round)[2].GetCharId(), 40001 + round);
    EXPECT_EQ(opponent.FindChar(40003)->GetStat(StatType::ATTACK), 1);
    EXPECT_EQ(opponent.FindChar(40003)->GetStat(StatType::HIT), 130);
    opponents.RemoveFirstAndRefill();
    EXPECT_EQ(opponents.GetEntries().size(), 1u);
    EXPECT_TRUE(world.gaps.empty());
}

TEST_F(ArenaTest, InvalidOpponentFieldsAreIgnored)
{
    const Document hero{{"ID", 40101}, {"Level", 9}, {"Stat", Document{{"ATTACK", 5}, {"HP", 7.5}}}};
    ArenaUserEntry entry;
    entry.Parse({{"2Rating", "much"},
                 {"Char", Document{{"0", hero}, {"3", Document{{"ID", "x"}}}, {"99", hero}}},
                 {"Char2", Document{{"24", hero}}}},
                321);
    EXPECT_EQ(entry.GetRating(), 321);
    EXPECT_EQ(entry.GetNickName(), "No Name");
    EXPECT_EQ(entry.GetTeam(0)[0].GetStat(StatType::ATTACK), 5);
    EXPECT_EQ(entry.GetTeam(0)[3].GetCharId(), 0);
    EXPECT_EQ(entry.GetTeam(2)[24].GetLevel(), 9);
    EXPECT_EQ(entry.FindChar(40102), nullptr);
}

Document MakeRanked(int rank, const std::string& userId, ServerType server = ServerType::EUR1)
{
    return {{"AAUID", userId},   {"NickName", userId}, {"Rank", rank},
            {"Rating", 50000.0}, {"Level", 77},        {"Server", ToInt(server)}};
}

TEST_F(ArenaTest, RankingsContainTopPlayersAndOwnRank)
{
    RankingService& rankings = player.Rankings();
    Document& global = world.rankings["ArenaGlobal"];
    global.Set("0", MakeRanked(1, "ann"));
    global.Set("1", MakeRanked(2, "me", ServerType::USA1)); // the same account, but another player
    global.Set("10", MakeRanked(11, "bob"));
    global.Set("500", MakeRanked(501, "me"));
    rankings.LoadAtSignIn();
    EXPECT_EQ(rankings.GetRanking(BattleType::ARENA_GLOBAL).size(), 3u);
    EXPECT_EQ(rankings.GetMine(BattleType::ARENA_GLOBAL).GetRank(), 501);
    EXPECT_EQ(rankings.GetMine(BattleType::ARENA_GLOBAL).GetLevel(), 77);
    EXPECT_EQ(rankings.FindByNickname("ann")->GetRank(), 1);
    EXPECT_EQ(rankings.FindByNickname("bob"), nullptr);
    EXPECT_EQ(rankings.GetMine(BattleType::LOBBY_STAGE_BOSS).GetName(), ""); // this ranking doesn't exist yet

    world.rankings["Stage"].Set("0", MakeRanked(1, "ann"));
    player.Profile().SetStage(400);
    rankings.LoadRankingAsync(BattleType::LOBBY_STAGE_BOSS).Forget();
    EXPECT_EQ(rankings.GetMine(BattleType::LOBBY_STAGE_BOSS).GetRank(), 0);
    EXPECT_EQ(rankings.GetMine(BattleType::LOBBY_STAGE_BOSS).GetValue(), 400);
}

// A ranking may arrive, or a screen may request one, before a player is loaded.
TEST_F(ArenaTest, RankingsAreEmptyBeforeSignIn)
{
    PlayerData nobody;
    nobody.Rankings().LoadRankingAsync(BattleType::ARENA).Forget();
    EXPECT_TRUE(nobody.Rankings().GetRanking(BattleType::ARENA).empty());
}

TEST_F(ArenaTest, RankingRewardsAreDailyAndDependOnRank)
{
    RankingService& rankings = player.Rankings();
    const std::pair<int, int> cases[] = {{1, 5000},   {3, 4000},    {4, 3500},    {10, 3500}, {11, 3200},
                                         {200, 2600}, {1000, 2300}, {1001, 2000}, {0, 2000}};
    for (const auto& [rank, crystals] : cases) {
        world.rankings["Arena"] = {{"0", MakeRanked(rank, "me")}};
        world.rankings["ArenaGlobal"] = world.rankings["Arena"];
        rankings.LoadRankingAsync(BattleType::ARENA).Forget();
        rankings.LoadRankingAsync(BattleType::ARENA_GLOBAL).Forget();
        EXPECT_EQ(rankings.GetRewardAmount(BattleType::ARENA), crystals) << rank;
        EXPECT_EQ(rankings.GetRewardAmount(BattleType::ARENA_GLOBAL), crystals * 2) << rank;
    }

    player.Profile().SetStage(499);
    EXPECT_FALSE(rankings.HasClaimableReward());
    EXPECT_FALSE(rankings.CanReceiveReward(BattleType::WORLDBOSS, true));
    EXPECT_EQ(world.messages.size(), 1u);
    player.Profile().SetStage(500);
    EXPECT_TRUE(rankings.CanReceiveReward(BattleType::WORLDBOSS, true));
    EXPECT_FALSE(rankings.CanReceiveReward(BattleType::ARENA, false));
    rankings.SetRewardDate(BattleType::WORLDBOSS, 20261225);
    EXPECT_FALSE(rankings.CanReceiveReward(BattleType::WORLDBOSS, true));
    SkipHours(24);
    EXPECT_TRUE(rankings.CanReceiveReward(BattleType::WORLDBOSS, true));
    EXPECT_EQ(world.messages.size(), 2u);
}

} // namespace
} // namespace lantern
