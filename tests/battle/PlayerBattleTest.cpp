// PlayerBattleHost: stats, rewards, ratings, auto boss, and changes of the player's records after a match.
#include "../player/DocumentDifferences.h"
#include "../player/PlayerFixture.h"
#include "battle/AutoBoss.h"
#include "battle/BattleObserver.h"
#include "battle/BattleRewards.h"
#include "battle/DungeonRewards.h"
#include "battle/PlayerBattleHost.h"
#include "battle/PlayerStats.h"
#include "core/constants/Events.h"
#include "core/DungeonTable.h"
#include "core/Edition.h"
#include "features/characters/CharacterCollection.h"
#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/growth/GrowStatData.h"
#include "features/shop/AdBuffState.h"
#include "player/PlayerFile.h"
#include "player/PlayerProfile.h"
#include "player/UserStateFlags.h"

#include <algorithm>

namespace lantern {

using PlayerBattleTest = PlayerFixture;
using enum StatType;

// Bonuses in per cent are summed within a stage, and the stages are then multiplied. For attack,
// 20 + 10 + 30 gives 1.6, and the later stage adds a factor of 1.1, so 1.76 in total; a plain sum
// of all four would give 1.7.
TEST_F(PlayerBattleTest, BonusesOfOneStageAddUpAndStagesMultiply)
{
    constexpr int charId = 40001;
    const StatBlock bare = CalcPlayerStats(player, charId);
    const double own = player.Characters().GetCharacter(charId)->GetStat(ATTACK);
    // Before any percentage, attack is the hero's own value plus the bonus of the collection.
    EXPECT_EQ(bare[ATTACK], own + player.Characters().GetCollectionStatBonus(ATTACK));
    EXPECT_EQ(bare[HIT], 100);
    // With false as the last argument, neither the hero's own value nor the collection counts, and
    // attack is 1.
    EXPECT_EQ(CalcPlayerStats(player, charId, false)[ATTACK], 1);

    // In per cent.
    player.GrowStats().SetStatLevel(GrowStatType::ATTACK_GOLD, 2000);   // 20
    player.GrowStats().SetStatLevel(GrowStatType::ATTACK_LEVEL, 2000);  // 10
    player.GrowStats().SetStatLevel(GrowStatType::ATTACK_EMBLEM, 2000); // 10, of a later stage
    player.AdBuffs().Activate(AdBuffType::ATK);                         // 30
    const StatBlock grown = CalcPlayerStats(player, charId);
    EXPECT_DOUBLE_EQ(grown[ATTACK], bare[ATTACK] * 1.6 * 1.1);
    // The ad buff also raises defense by its 30 per cent, while the three growth stats apply to
    // attack alone. HP is touched by none of them.
    EXPECT_DOUBLE_EQ(grown[DEFENSE], bare[DEFENSE] * 1.3);
    EXPECT_DOUBLE_EQ(grown[HP], bare[HP]);
    // An unknown id gives zero HP instead of an error.
    EXPECT_EQ(CalcPlayerStats(player, 1)[HP], 0); // no such hero
}

// Damage below 10 earns nothing. The reward also grows between numbers of equal length: 10 gives
// 888 and 99 gives 1600. The last case is close to the largest double, and its reward must still
// be an ordinary integer.
TEST_F(PlayerBattleTest, WorldBossRewardGrowsWithDigitsOfDamage)
{
    struct Case
    {
        double damage;
        std::int64_t reward;
    };
    for (const Case& test : {Case{9.99, 0}, Case{10, 888}, Case{99, 1600}, Case{5000, 3666}, Case{123456789, 12244},
                             Case{1.7e308, 1072288}})
        EXPECT_EQ(ComputeDungeonReward(player, BattleType::WORLDBOSS, 0, test.damage), test.reward) << test.damage;
}

TEST_F(PlayerBattleTest, DailyDungeonLevelsAreMultiplesOfHundred)
{
    // The three samples fit 100 * (i + 1) * (i + 2) / 2: index 1 gives 100 * 2 * 3 / 2 = 300, and
    // index 9 gives 100 * 10 * 11 / 2 = 5500.
    for (const auto& [index, level] : {std::pair{0, 100}, {1, 300}, {9, 5500}}) {
        player.Profile().SetDailyDungeonIndex(index);
        EXPECT_EQ(GetDailyDungeonTarget(player), level);
    }
}

// Equal ratings move by 30 either way. A victory over an opponent 4000 points lower brings 10, and
// a defeat by him costs 35, while losing to one 4000 points higher costs 10.
TEST_F(PlayerBattleTest, RatingChangeFollowsRatingDifference)
{
    struct Case
    {
        bool bWin;
        int opponent;
        int change;
    };
    for (const Case& test : {Case{true, 1000, 30}, Case{false, 1000, -30}, Case{true, -3000, 10},
                             Case{false, 5000, -10}, Case{false, -3000, -35}}) {
        // Value 0 of the record is the rating. It is put back to 1000 for each case, so the
        // changes do not add up.
        player.Dungeons().GetDungeonRecord(BattleType::ARENA).SetValue(0, 1000);
        EXPECT_EQ(ApplyArenaRatingChange(player, BattleType::ARENA, test.bWin, test.opponent), test.change);
        EXPECT_EQ(player.Dungeons().GetArenaRating(), 1000 + test.change);
    }
    // Unlike the rating, these counters run on through the five cases.
    EXPECT_EQ(player.Dungeons().GetArenaWin(), 2);
    EXPECT_EQ(player.Dungeons().GetArenaLose(), 3);
}

// Each letter is an event: d defeat, w victory, a toggle, r toggle retries, g give up. The text is the state after it:
// auto boss and remaining retries.
TEST_F(PlayerBattleTest, AutoBossStopsAfterAllowedDefeats)
{
    AutoBoss autoBoss(player);
    UserStateFlags& flags = player.StateFlags();
    // A defeat uses up one retry, and a defeat at 0 switches auto boss off, so five retries allow
    // six defeats in a row. Toggling retries off keeps auto boss on with 0 left; switching auto
    // boss off also clears the retries.
    const std::pair<char, std::string> steps[] = {
        {'d', "off 0"},                                                               // nothing to count
        {'r', "on 5"},  {'d', "on 4"}, {'d', "on 3"},  {'w', "on 5"},                 // a victory restores the retries
        {'d', "on 4"},  {'d', "on 3"}, {'d', "on 2"},  {'d', "on 1"},  {'d', "on 0"}, // five retries
        {'d', "off 0"}, {'a', "on 0"}, {'d', "off 0"},                                // none left
        {'r', "on 5"},  {'r', "on 0"}, {'r', "on 5"},  {'a', "off 0"}, {'r', "on 5"}, {'g', "off 0"}};
    for (const auto& [event, state] : steps) {
        // Gives each event a new attempt number. The two calls of CountDefeat below share one
        // number, which marks the second as a repetition.
        flags.SetBossAttemptCount(flags.GetBossAttemptCount() + 1);
        if (event == 'a')
            autoBoss.Toggle();
        if (event == 'r')
            autoBoss.ToggleRetry();
        if (event == 'g')
            autoBoss.Stop();
        if (event == 'w')
            autoBoss.CountVictory();
        if (event == 'd') { // reported twice, counted once
            autoBoss.CountDefeat();
            autoBoss.CountDefeat();
        }
        EXPECT_EQ(fmt::format("{} {}", flags.IsAutoBoss() ? "on" : "off", flags.GetBossRetryCount()), state) << event;
    }
}

TEST_F(PlayerBattleTest, StageBossGivesMostAtFirstVictory)
{
    PlayerBattleHost battle(player);
    BattleObserver observer;
    PlayerProfile& profile = player.Profile();
    profile.SetStage(20);
    const double before = profile.GetGoods(GoodsType::GOLD);
    battle.EndStageBoss(true, observer);
    const double first = profile.GetGoods(GoodsType::GOLD) - before;
    EXPECT_EQ(profile.GetStage(), 21);

    // Only the current stage goes back; the best stage stays at 21, so the same boss now counts as
    // beaten before.
    profile.SetStage(20);
    battle.EndStageBoss(true, observer);
    // before + first is the gold after the first victory, so the difference is the second reward
    // alone: a 300th of the first.
    EXPECT_EQ(profile.GetGoods(GoodsType::GOLD) - before - first, first / 300);
    EXPECT_EQ(profile.GetStageBest(), 21);

    // A defeat leaves the stage reached at 21.
    battle.EndStageBoss(false, observer);
    EXPECT_EQ(profile.GetStage(), 21);
}

// A defeat costs a ticket in GOLD_DUNGEON but not in RELIC_DUNGEON.
TEST_F(PlayerBattleTest, SomeDungeonsCostNoTicketAfterDefeat)
{
    struct Case
    {
        BattleType type;
        bool bWin;
        // 0 or 1. The other expectations follow from it: where no ticket is spent, no score is
        // recorded, no ticket time starts and nothing is saved.
        int spent;
    };
    PlayerBattleHost battle(player);
    // The loop does not set the ticket time back itself, so the defeat in RELIC_DUNGEON comes
    // before the victory there.
    for (const Case& test : {Case{BattleType::GOLD_DUNGEON, false, 1}, Case{BattleType::RELIC_DUNGEON, false, 0},
                             Case{BattleType::RELIC_DUNGEON, true, 1}, Case{BattleType::TREASURE_PET, true, 1}}) {
        DungeonProgress& record = player.Dungeons().GetDungeonRecord(test.type);
        record.SetTickets(6);
        record.SetValue(0, 0);
        // Cleared for each case, as the flag would otherwise still be set from an earlier save.
        host.bSaved = false;
        const BattleResult result = battle.EndMatchAsync({.type = test.type, .bWin = test.bWin, .score = 10}).Result();
        EXPECT_EQ(6 - record.GetTickets(), test.spent) << EnumName(test.type);
        EXPECT_EQ(record.GetValue(0), test.spent * 10) << EnumName(test.type);
        EXPECT_EQ(record.GetTicketTime() > 0, test.spent > 0);
        EXPECT_EQ(host.bSaved, test.spent > 0);
        // Of these dungeons, TREASURE_PET alone hands out items.
        EXPECT_EQ(result.items.empty(), test.type != BattleType::TREASURE_PET);
    }
}

// Each day brings up to two tickets, which yesterday's match must not spend.
TEST_F(PlayerBattleTest, MatchOverMidnightLeavesTheNewTickets)
{
    struct Case
    {
        int tickets;
        bool bMidnight;
        int left;
    };
    PlayerBattleHost battle(player);
    PlayerProfile& profile = player.Profile();
    // Without midnight, 2 tickets become 1 although two rounds begin: a match costs one ticket,
    // not one per round. Over midnight, 1 goes to 0 and is filled up to 2; taking the ticket after
    // the refill would leave 1. With 5, the match still costs one, and 4 is above the daily two,
    // so nothing is added.
    for (const auto& [type, ticket] : {std::pair(BattleType::DAILY_DUNGEON, GoodsType::DAILY_DUNGEON_TICKET),
                                       std::pair(BattleType::BOSS_RAID, GoodsType::BOSS_RAID_TICKET)})
        for (const Case& test : {Case{2, false, 1}, Case{1, true, 2}, Case{2, true, 2}, Case{5, true, 4}}) {
            profile.SetGoods(ticket, test.tickets);
            battle.BeginRoundAsync(type, 0).Result();
            if (test.bMidnight)
                SkipHours(24);
            // Lets the profile take note of the new day before the match goes on.
            profile.Tick();
            battle.BeginRoundAsync(type, 1).Result();
            battle.EndMatchAsync({.type = type, .bWin = true}).Result();
            EXPECT_EQ(profile.GetGoods(ticket), test.left) << EnumName(type) << " with " << test.tickets;
        }
}

// Rewards, tickets, best results, quests and the guide: the whole document is the same.
TEST_F(PlayerBattleTest, SweepChangesPlayerLikeSoManyBattles)
{
    constexpr int Count = 3;
    constexpr double Score = 90;
    PlayerBattleHost battle(player);
    // The common starting point: both ways of clearing a dungeon load this document, so the
    // results can be compared as a whole.
    Document before = ReadPlayerFile("late");
    for (const DungeonInfo& dungeon : GetDungeonInfos()) {
        if (dungeon.rewardRule == DungeonRewardRule::Duel)
            continue;
        // Several guide tasks may match the dungeon, and the last match stays in the document.
        // With three clears its progress has to reach the goal in the middle of the sweep, not at
        // its end.
        for (int task = GameConstants::FirstGuideId; task < GameConstants::GuideEndId; ++task)
            if (Tables().GetGuide(task).GetProgressType() == dungeon.guide)
                before.Map("Guide").Set("ID", task).Set("Progress", 0); // the last one asks for two clears
        // Prepares the player, runs clear and returns its reward with the resulting document.
        // Loading has to come first, since it replaces the records that are changed afterwards.
        const auto play = [&](auto clear) {
            LoadPlayer(player, before);
            // The same seed for both runs, so that random rewards come out equal if they are drawn
            // in the same order.
            Random::Get().Seed(1);
            DungeonProgress& record = player.Dungeons().GetDungeonRecord(dungeon.type);
            record.SetTickets(DungeonProgress::GetTicketCap());
            record.SetFloorIndex(0); // higher floors give more experience than one reward turns into levels
            // The sweep is given no score, so the record holds the same 90 that each battle
            // reports.
            record.SetValue(0, Score);
            const std::int64_t reward = clear();
            // Starting from the cap, exactly one ticket must go for each of the three clears.
            EXPECT_EQ(record.GetTickets(), DungeonProgress::GetTicketCap() - Count) << dungeon.picture;
            return std::pair(reward, WritePlayer(player));
        };
        const auto [fought, afterBattles] = play([&] {
            std::int64_t reward = 0;
            for (int match = 0; match < Count; ++match)
                reward += battle.EndMatchAsync({.type = dungeon.type, .bWin = true, .score = Score}).Result().reward;
            return reward;
        });
        const auto [swept, afterSweep] =
            play([&] { return SweepDungeonAsync(player, dungeon.type, Count).Result().reward; });
        // Guards against a comparison of 0 with 0. Rules None and Cards are left out, since their
        // reward may be 0.
        if (dungeon.rewardRule != DungeonRewardRule::None && dungeon.rewardRule != DungeonRewardRule::Cards)
            EXPECT_GT(fought, 0) << dungeon.picture;
        EXPECT_EQ(swept, fought) << dungeon.picture;
        // An empty string means that no difference was found; otherwise the message tells where
        // the documents part.
        EXPECT_EQ(FindDifference(afterBattles, afterSweep), "") << dungeon.picture;
    }
}

TEST_F(PlayerBattleTest, AdventureVictoryUnlocksNextStage)
{
    PlayerBattleHost battle(player);
    player.Profile().SetGoods(GoodsType::GOLDEN_KEY, 3);
    const double crystals = player.Profile().GetGoods(GoodsType::CRYSTAL);
    // An outcome without bWin is a defeat, which must not move the index.
    battle.EndMatchAsync({.type = BattleType::ADVENTURE}).Result();
    EXPECT_EQ(player.Adventure().GetIndex(), 0);

    const BattleResult won = battle.EndMatchAsync({.type = BattleType::ADVENTURE, .bWin = true}).Result();
    EXPECT_EQ(won.rewards.size(), 2u);
    EXPECT_EQ(player.Adventure().GetIndex(), 1);
    // Two matches were ended but one key is gone: the defeat before cost none.
    EXPECT_EQ(player.Profile().GetGoods(GoodsType::GOLDEN_KEY), 2);
    EXPECT_GT(player.Profile().GetGoods(GoodsType::CRYSTAL), crystals);
}

// A request needs a store page, the type TREASURE_CHAR and a score of at least 20. The first three
// calls each miss one of these conditions.
TEST_F(PlayerBattleTest, StoreReviewIsRequestedThreeTimesAtMost)
{
    PlayerBattleHost battle(player);
    const auto countRequests = [&](std::string page, BattleType type, double score) {
        // A global setting, so it is emptied again below to keep other tests unaffected.
        GameConstants::StorePageUrl = std::move(page);
        host.opened.clear();
        // Five matches, more than the three requests allowed, so that the limit shows.
        for (int run = 0; run < 5; ++run)
            battle.LeaveMatch({.type = type, .score = score});
        GameConstants::StorePageUrl.clear();
        return std::ranges::count(host.opened, PopupId::UIPopupReview);
    };
    EXPECT_EQ(countRequests("", BattleType::TREASURE_CHAR, 20), 0);
    EXPECT_EQ(countRequests("https://store.example", BattleType::TREASURE_PET, 20), 0);
    EXPECT_EQ(countRequests("https://store.example", BattleType::TREASURE_CHAR, 19), 0);
    // Comes last because it uses up the requests; the same player is kept through all four calls.
    EXPECT_EQ(countRequests("https://store.example", BattleType::TREASURE_CHAR, 20), 3);
}

} // namespace lantern
