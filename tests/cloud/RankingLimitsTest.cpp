#include "cloud/RankingLimits.h"

#include "core/constants/Social.h"
#include "engine/documents/AccountRegister.h"
#include "features/arena/RankingService.h"

#include <gtest/gtest.h>

namespace lantern {
namespace {

// What players reached who were simulated for so many days.
TEST(RankingLimitsTest, HonestScoresStayFarBelowLimits)
{
    struct Player
    {
        double days, stage, damage;
    };
    const Player players[] = {
        {1, 423, 2e6}, // plays all day
        {7, 1541, 3e7},      {30, 4856, 5e8},
        {365, 34'000, 3e11}, {1, 6689, 7.2e8}, // with all crystals, keys and tickets that can be used
        {7, 15'800, 1.3e10}, {60, 22'491, 5.6e10},
    };
    for (const auto& [days, stage, damage] : players) {
        EXPECT_GT(GetPlausibleMaximum(BattleType::LOBBY_STAGE_BOSS, days), 2 * stage) << days;
        EXPECT_GT(GetPlausibleMaximum(BattleType::WORLDBOSS, days), 10 * damage) << days;
        const double matches = 6 + 6 * days; // with all tickets that come back
        EXPECT_GT(GetPlausibleMaximum(BattleType::ARENA, days), GameConstants::ArenaRatingStake * matches) << days;
    }
}

TEST(RankingLimitsTest, EveryRankingHasItsLimit)
{
    for (const RankingInfo& ranking : RankingService::GetInfos())
        EXPECT_GT(GetPlausibleMaximum(ranking.type, 1), 0)
            << "no result is plausible for the ranking " << ranking.document;
}

TEST(RankingLimitsTest, AccountAgeComesFromItsId)
{
    const auto getStage = [](const std::string& user, std::chrono::days later) {
        return GetPlausibleMaximum(BattleType::LOBBY_STAGE_BOSS, user, Clock::Get().GetUtcNow() + later);
    };
    using std::chrono::days;
    const std::string user = MakeUserId();
    EXPECT_LE(GetCreationTime(user), Clock::Get().GetUtcNow()) << "a new account has time for its first results";
    EXPECT_LT(getStage(user, days(1)), 34'000) << "a year's way in a day";
    EXPECT_GT(getStage(user, days(365)), 34'000);
    EXPECT_GT(getStage(user + "_KOR1", days(365)), 34'000);
    const double any = GetPlausibleMaximum(BattleType::LOBBY_STAGE_BOSS, UnknownAccountAge);
    EXPECT_EQ(getStage(user, days(-30)), any) << "the world's clock was wrong";
    EXPECT_EQ(getStage("f3a1b2c4d5e6f7a8b9c0d1e2", days(0)), any) << "from an older world";
}

} // namespace
} // namespace lantern
