// Guilds loaded from their documents: levels, weekly ratings, rewards and wars.
#include "features/guild/GuildWarService.h"
#include "player/PlayerProfile.h"
#include "PlayerFixture.h"

namespace lantern {
namespace {

// It is Friday. This week ends on the 27th, the last one ended on the 20th.
using GuildTest = PlayerFixture;

// A complete member as the guild's document stores it. Ratings lie under the date on which their
// week ends, so the field names hold just for the fixture's clock and have to move along with it.
Document MakeMember(const std::string& userId, int thisWeek, int lastWeek, GuildGrade grade = GuildGrade::NORMAL,
                    GuildJoinState state = GuildJoinState::JOINED)
{
    return {{"AAUID", userId},
            {"ServerType", ToInt(ServerType::EUR1)},
            {"ProfileID", 40001},
            {"NickName", userId},
            {"Level", 3},
            {"AttendDate", 0},
            {"RefreshTime", 0},
            {"MemberGradeType", ToInt(grade)},
            {"JoinState", ToInt(state)},
            {"Rating_20261227", thisWeek},
            {"Rating_20261220", lastWeek}};
}

TEST_F(GuildTest, ExperienceRaisesLevelUpToTen)
{
    struct Case
    {
        int level, exp, levelAfter, expAfter;
    };
    // One point below 10000 changes nothing, and 10000 raise level 1 with no rest. From level 10
    // on, the experience is dropped, as the last two cases show.
    for (const Case& entry : {Case{1, 9999, 1, 9999},
                              {1, 10000, 2, 0},
                              {9, 300000, 12, 0}, // beyond the limit when it comes at once
                              {10, 5000, 10, 0}}) {
        GuildInfo guild;
        guild.Load({{"GuildData", Document{{"GuildName", "Owls"}, {"Level", entry.level}, {"EXP", entry.exp}}}});
        EXPECT_EQ(guild.GetLevel(), entry.levelAfter);
        EXPECT_EQ(guild.GetExp(), entry.expAfter);
    }
}

TEST_F(GuildTest, IncompleteMembersAreSkipped)
{
    // The rating of last week stands beside the members; that of this week is left out on purpose
    // and reads as -1.
    Document document{{"GuildData", Document{{"GuildName", "Owls"}}}, {"Rating_20261220", Document{{"Rating", 70}}}};
    document.Map("GuildMember").Set("ann_EUR1", MakeMember("ann", 10, 60));
    document.Map("GuildMember").Set("bob_EUR1", MakeMember("bob", 30, 0));
    document.Map("GuildMember").Set("cat_EUR1", MakeMember("cat", 20, 10, GuildGrade::MASTER));
    // Lacks nearly all fields, and must be skipped without spoiling the load of the others.
    document.Map("GuildMember").Set("dan_EUR1", Document{{"JoinState", 1}});
    document.Map("GuildMember")
        .Set("eve_EUR1", MakeMember("eve", 99, 99, GuildGrade::NORMAL, GuildJoinState::APPROVAL_WAITING));
    // Four of the five entries remain: three who joined and one applicant, who is in the list but
    // not in the sums.
    GuildInfo guild;
    guild.Load(document);
    EXPECT_EQ(guild.GetMembers().size(), 4u);
    EXPECT_EQ(guild.CountJoinedMembers(), 3);
    EXPECT_EQ(guild.CountApprovalWaiting(), 1);
    EXPECT_EQ(guild.GetRatingLastWeek(), 70);
    EXPECT_EQ(guild.GetRatingThisWeek(), -1);
    // 10 + 30 + 20 = 60, without the 99 of the applicant.
    EXPECT_EQ(guild.SumRatingThisWeek(), 60); // applicants don't count
    EXPECT_EQ(guild.FindMember("ann_EUR1")->GetRatingTwoWeeksAgo(), -1);
    // The applicant is sorted too and comes first with 99, so bob with 30 is second.
    guild.SortMembersByWeeklyRating();
    EXPECT_EQ(guild.GetMembers()[1].GetNickName(), "bob");

    // Two took part last week, and share by what they did. The master gets something on top.
    const std::pair<int, int> pools[] = {{0, 10000}, {1, 60000}, {3, 48000}, {4, 42000}, {100, 18000}, {101, 10000}};
    // Rank 0, which means no rank, is paid like those beyond 100.
    for (const auto& [rank, pool] : pools)
        EXPECT_EQ(guild.GetRankingRewardPool(rank), pool) << rank;
    // The pool of 60000 is shared by 70 points: 60000 * 60 / 70 = 51428.6, rounded to 51429. Ten
    // points give 8571, to which the master's 2000 are added.
    EXPECT_EQ(guild.GetRankingReward(*guild.FindMember("ann_EUR1"), 1), 51429);
    EXPECT_EQ(guild.GetRankingReward(*guild.FindMember("bob_EUR1"), 1), 0);
    EXPECT_EQ(guild.GetRankingReward(*guild.FindMember("cat_EUR1"), 1), 8571 + 2000);

    GuildInfo nameless;
    // Without a name there is no guild, so members in the document are not loaded.
    nameless.Load({{"GuildMember", document.GetMap("GuildMember")}});
    EXPECT_TRUE(nameless.GetMembers().empty());
}

TEST_F(GuildTest, WarHasTenDefendersInFourLines)
{
    std::vector<GuildWarMember> members(3);
    // The name uses the number before it is raised, the level after it: a has level 10, b 20 and c
    // 30.
    for (int number = 0; auto& member : members) {
        member.SetNickName(std::string(1, static_cast<char>('a' + number)));
        member.SetLevel(++number * 10);
        member.SetHp(100);
    }
    GuildWarOpponent opponent;
    // Three members have to fill ten positions, so they are repeated, ordered by level from front
    // to back.
    opponent.SetDefenders(members);
    ASSERT_EQ(opponent.GetMembers().size(), 10u);
    EXPECT_EQ(opponent.GetMemberAt(0)->GetNickName(), "c"); // the strongest stands in front
    EXPECT_EQ(opponent.GetMemberAt(9)->GetNickName(), "a");

    // The hit points stay at zero between calls, so each total covers all who fell so far: five,
    // then six, then eight of the ten.
    const auto defeat = [&](std::initializer_list<int> positions) {
        for (const int position : positions)
            opponent.GetMembers()[position].SetHp(0);
        opponent.UpdateTodayBonus();
        return opponent.GetBonusTotal();
    };
    EXPECT_EQ(defeat({0, 4, 5, 8, 9}), 0);
    EXPECT_EQ(defeat({1}), 1000);
    EXPECT_EQ(defeat({6, 2}), 2000);
    EXPECT_EQ(GuildWarOpponent::GetPositionPoints(6), 900);
    EXPECT_EQ(GuildWarOpponent::GetPositionPoints(7), 850);

    members.assign(12, members.front());
    // Twelve are more than the positions, so two are left out.
    opponent.SetDefenders(members);
    EXPECT_EQ(opponent.GetMembers().size(), 10u);
    opponent.SetDefenders({});
    EXPECT_FALSE(opponent.HasMemberAt(0));
    // A line without defenders must not count as cleared, or an empty opponent would give the
    // bonus for nothing.
    EXPECT_FALSE(opponent.IsLineCleared(0));
}

TEST_F(GuildTest, RankingsWithGapsContainOwnGuild)
{
    Document document;
    // The keys jump from 1 to 7, so a loader that stopped at the first gap would lose the last
    // guild. Row 7 has rank 8 and rating 1000 - 7 = 993.
    for (const int row : {0, 1, 7})
        document.Set(std::to_string(row), Document{{"Rank", row + 1},
                                                   {"GuildName", "G" + std::to_string(row)},
                                                   {"MarkIndex", 2},
                                                   {"Level", 4},
                                                   {"Rating", 1000 - row}});
    GuildRankingService ranking;
    // The own guild is found in the list by its name, and the entry there replaces the rating of 5
    // that was passed in.
    ranking.Load(GuildRankingType::LAST_WEEK, document, {.level = 1, .guildName = "G7", .rating = 5});
    EXPECT_EQ(ranking.GetList(GuildRankingType::LAST_WEEK).size(), 3u);
    EXPECT_EQ(ranking.GetMine(GuildRankingType::LAST_WEEK).rank, 8);
    EXPECT_EQ(ranking.GetMine(GuildRankingType::LAST_WEEK).rating, 993);
    // A guild that is not in the list gets rank 0 and keeps the values passed in.
    ranking.Load(GuildRankingType::THIS_WEEK, document, {.level = 1, .guildName = "Owls", .rating = 5});
    EXPECT_EQ(ranking.GetMine(GuildRankingType::THIS_WEEK).rank, 0);
    EXPECT_EQ(ranking.GetMine(GuildRankingType::THIS_WEEK).rating, 5);
}

} // namespace
} // namespace lantern
