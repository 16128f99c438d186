// Formulas, growth, reward tracks, decks and summons that several records share.
#include "core/constants/Growth.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/FigureCollection.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/growth/GrowStatData.h"
#include "features/growth/RelicCollection.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerProfile.h"
#include "player/shared/Growth.h"
#include "player/shared/Ifrit.h"
#include "player/shared/SteppedProgress.h"
#include "player/StageRewards.h"
#include "PlayerFixture.h"

namespace lantern {
namespace {

using SharedTest = PlayerFixture;

TEST(Shared, BossLevelsAreMultiplesOfHundred)
{
    // The index starts at 0 and the gaps aren't even: 900 levels from the first boss to the
    // second, then 1200, then 1300.
    const std::pair<int, int> cases[] = {{0, 8000}, {1, 8900}, {2, 10100}, {3, 11400}, {10, 22300}};
    for (const auto& [index, stage] : cases)
        EXPECT_EQ(GetBossStage(index), stage) << index;
}

TEST(Shared, IfritTiersAndBreakThroughsDependOnLevel)
{
    CharIfrit ifrit;
    // Tiers take 20 levels up to level 100 and 10 levels after it: 99 / 20 + 1 = 5, 100 / 20 + 1 =
    // 6, and 199 gives 6 + 99 / 10 = 15. Tier 16 starts at 200 and is still the tier at 250.
    const std::pair<int, int> tiers[] = {{0, 1}, {19, 1}, {20, 2}, {99, 5}, {100, 6}, {199, 15}, {200, 16}, {250, 16}};
    for (const auto& [level, tier] : tiers) {
        ifrit.SetLevel(level);
        EXPECT_EQ(ifrit.GetTier(), tier) << level;
    }

    struct Case
    {
        int breakThrough, level;
        bool can;
    };
    // The next break-through needs five levels for each one, itself included: after 38 it's 39 * 5
    // = 195. After 39 none is left, although 40 * 5 = 200 is reached.
    for (const Case& entry : {Case{0, 4, false}, {0, 5, true}, {38, 195, true}, {39, 200, false}}) {
        ifrit.SetBreakThrough(entry.breakThrough);
        ifrit.SetLevel(entry.level);
        EXPECT_EQ(ifrit.CanBreakThrough(), entry.can) << entry.breakThrough;
    }
    // The break-through count of the last case, 39, is still set here; just the level goes back.
    ifrit.SetLevel(3);
    EXPECT_NEAR(ifrit.GetLevelBonusSum(0), 3.24, 1e-12);
}

TEST(Shared, ProgressStopsAtGoalAndStatesCanDecrease)
{
    std::int64_t progress = 3;
    // 3 + 4 would be 7, so the progress is cut to the goal of 5 and the step counts as completed.
    // Adding more at the goal reports no change, which lets a caller tell the moment of completion
    // from later calls.
    StepChange change = ReportProgress(progress, 5, 4, ProgressMode::Add);
    EXPECT_TRUE(change.bCompleted && change.bChanged);
    EXPECT_EQ(progress, 5);
    EXPECT_FALSE(ReportProgress(progress, 5, 1, ProgressMode::Add).bChanged);
    // Replace stores the new state even when it's lower, here 2 after 5, so a step that was
    // completed can be open again.
    change = ReportProgress(progress, 5, 2, ProgressMode::Replace);
    EXPECT_TRUE(change.bChanged && !change.bCompleted);
    EXPECT_EQ(progress, 2);
}

TEST(Shared, DateWindowsIncludeFirstAndLastDay)
{
    // Days are written as year, month and day in one integer, so comparing the numbers compares
    // the dates. An end of 0 leaves the window open.
    const DateWindow window = {20261201, 20261231};
    EXPECT_FALSE(window.Contains(20261130));
    EXPECT_TRUE(window.Contains(20261201) && window.Contains(20261231));
    EXPECT_FALSE(window.Contains(20270101));
    EXPECT_TRUE((DateWindow{20261201, 0}.Contains(20991231)));
}

TEST_F(SharedTest, GrowthCostsFollowTheirFormulas)
{
    using enum GrowStatType;
    constexpr GrowStepType ONE = GrowStepType::ONE, TEN = GrowStepType::TEN, HUNDRED = GrowStepType::HUNDRED;
    struct Case
    {
        GrowStatType stat;
        std::int64_t level;
        GrowStepType step;
        double cost;
    };
    // The ATTACK_GOLD costs fit n * n / 10, rounded down and summed over the new levels n, with at
    // least 1 in total: 0+0+0+1+2+3+4+6+8+10 = 34 for the first ten. GOLD_WORLDBOSS fits n / 5 in
    // the same way, which gives 7. Near a cap a step pays just for the levels left: ATTACK_LEVEL
    // at 4999 has one level to go and costs 1, even with a step of ten.
    const Case cases[] = {
        {ATTACK_GOLD, 0, ONE, 1},         {ATTACK_GOLD, 9, ONE, 10},        {ATTACK_GOLD, 99, ONE, 1000},
        {ATTACK_GOLD, 0, TEN, 34},        {ATTACK_GOLD, 0, HUNDRED, 33790}, {GOLD_WORLDBOSS, 0, ONE, 1},
        {GOLD_WORLDBOSS, 0, TEN, 7},      {GOLD_WORLDBOSS, 1999, TEN, 400}, {CRI_RATE_TOTEM, 1999, HUNDRED, 500},
        {CRI_RATE_TOTEM, 0, TEN, 1011},   {ATTACK_TOTEM, 0, ONE, 700},      {GOLD_EMBLEM, 0, ONE, 2},
        {ATTACK_EMBLEM, 0, ONE, 4},       {ATTACK_SEAL, 0, HUNDRED, 400},   {ATTACK_LEVEL, 4999, TEN, 1},
        {DAMAGE_UP_TRAINING, 7, ONE, 400}};
    GrowStatData& stats = player.GrowStats();
    for (const Case& entry : cases) {
        stats.SetStatLevel(entry.stat, entry.level);
        // The step belongs to the tab, not to the stat, so it has to be set again for each case.
        stats.SetStep(GrowStatData::GetGrowTab(entry.stat), entry.step);
        EXPECT_EQ(stats.GetLevelUpCost(entry.stat), entry.cost) << EnumName(entry.stat) << " " << entry.level;
        // Back to 0, so that no case sees levels from an earlier one.
        stats.SetStatLevel(entry.stat, 0);
    }
}

TEST_F(SharedTest, GoldGrowthRaisesIncomeByOnePercentPerLevel)
{
    // Measured first because the test checks the gain, whatever bonus a new player starts with.
    const double gold = GetGoldBonusPercent(player);
    player.GrowStats().SetStatLevel(GrowStatType::GOLD_TRAINING, 250);
    EXPECT_DOUBLE_EQ(GetGoldBonusPercent(player) - gold, 250);
}

TEST_F(SharedTest, FourCompletedLevelStatsRaiseTheirCap)
{
    using enum GrowStatType;
    GrowStatData& stats = player.GrowStats();
    stats.SetStep(GrowTabType::LEVEL, GrowStepType::HUNDRED);
    player.Profile().SetLevel(300);
    // Levels set directly don't count as spent points: the four stats end with 20000 levels, but
    // GetLevelPointUse is 30.
    for (const GrowStatType stat : {ATTACK_LEVEL, DEFENSE_LEVEL, HP_LEVEL})
        stats.SetStatLevel(stat, 5000);
    stats.SetStatLevel(HP_RECOVER_LEVEL, 4970);
    // At 5000 the stat is stuck as long as one of the four is below the cap. The step of hundred
    // then lifts the last one by the 30 levels it lacks, and the cap of ATTACK_LEVEL moves to
    // 10000.
    EXPECT_FALSE(stats.CanLevelUp(ATTACK_LEVEL));
    EXPECT_TRUE(stats.LevelUp(HP_RECOVER_LEVEL));
    EXPECT_EQ(stats.GetLevelPointUse(), 30); // levels beyond the cap cost nothing
    EXPECT_EQ(stats.GetStatLevel(HP_RECOVER_LEVEL), 5000);
    EXPECT_EQ(stats.GetMaxLevel(ATTACK_LEVEL), 10000);
    EXPECT_TRUE(stats.CanLevelUp(ATTACK_LEVEL));
}

TEST_F(SharedTest, TrainingTargetsAreRoundedToFiveDigits)
{
    TrainingRewardTrack& track = player.Training();
    track.SetDamageMax(1200000);
    int steps = 0;
    // Claim takes one step per call and returns false once the next target is above the best
    // damage. Here that target is 1215600, which is 12156 followed by zeros, against 1200000.
    while (track.Claim())
        ++steps;
    EXPECT_EQ(steps, 36);
    EXPECT_EQ(track.GetDamageTarget(), 1215600);
    EXPECT_EQ(player.Profile().GetGoods(GoodsType::TRAINING), 36000);
    EXPECT_TRUE(host.bSaved);
}

TEST_F(SharedTest, MeleeHeroesStandBehindDefenders)
{
    // D, M, R, S: roles of the members in the order of the deck. Returns their slots.
    const auto getSlots = [this](std::string_view roles) {
        std::vector<const OwnedCharacter*> members;
        // Takes the first hero of the role that isn't in the list yet, so "MM" gives two different
        // heroes. The role's number picks its letter from "DMRS", so the string must keep the
        // order of the enum.
        for (const char role : roles)
            for (const OwnedCharacter* character : player.Characters().GetCharacters())
                if ("DMRS"[ToInt(character->GetRoleType())] == role &&
                    std::ranges::find(members, character) == members.end()) {
                    members.push_back(character);
                    break;
                }
        Deck deck;
        deck.Fill(members);
        std::string text;
        // An empty slot holds 0 and is left out of the text.
        for (std::size_t slot = 0; slot < deck.GetSlots().size(); ++slot)
            if (const int id = deck.GetSlots()[slot])
                text += fmt::format("{}{} ", "DMRS"[ToInt(player.Characters().GetCharacter(id)->GetRoleType())], slot);
        return text;
    };
    // Slots follow the roles, not the order of the list. With two D in front, the three M go to 5,
    // 6 and 7; without a D they take the front from slot 0 and the others follow.
    EXPECT_EQ(getSlots("MMDDM"), "D0 D1 M5 M6 M7 ");
    EXPECT_EQ(getSlots("SMMR"), "M0 M1 R2 S3 ");
    EXPECT_EQ(getSlots("RD"), "D0 R1 ");
}

TEST_F(SharedTest, DeckMembersSwapSlots)
{
    const CharacterCollection& heroes = player.Characters();
    constexpr int One = 40001;
    constexpr int Two = 40002;
    constexpr int Guest = 40003;
    // Each call builds a new deck with One leading in slot 0 and Two in slot 1, so the cases don't
    // depend on each other. A negative id removes that hero, and the slot is then ignored. The
    // result is the first three slots and the leader.
    const auto place = [&heroes](int slot, int charId) {
        Deck deck;
        deck.SetSlot(0, One);
        deck.SetSlot(1, Two);
        deck.SetMainChar(One);
        if (charId > 0)
            deck.Place(slot, charId, heroes);
        else
            deck.Remove(-charId, heroes);
        return std::vector<int>{deck.GetSlots()[0], deck.GetSlots()[1], deck.GetSlots()[2], deck.GetMainChar()};
    };
    // Moving onto a taken slot swaps the two members, and the lead stays with the hero instead of
    // the slot. A move to a free slot leaves 0 behind, while a hero from outside the deck pushes
    // out whoever stood there.
    EXPECT_EQ(place(1, One), (std::vector{Two, One, 0, One}));
    EXPECT_EQ(place(2, One), (std::vector{0, Two, One, One}));
    EXPECT_EQ(place(0, One), (std::vector{One, Two, 0, One}));
    EXPECT_EQ(place(1, Guest), (std::vector{One, Guest, 0, One}));
    EXPECT_EQ(place(0, -One), (std::vector{0, Two, 0, Two})) << "the leader leaves";
    // Who leads now is left open; it just can't be the hero who left, or nobody.
    const std::vector<int> replaced = place(0, Guest);
    EXPECT_NE(replaced.back(), One) << "the leader is replaced";
    EXPECT_NE(replaced.back(), 0);
}

// --- summons ---

TEST_F(SharedTest, SummonLevelRisesByOneAtATime)
{
    CharacterCollection& heroes = player.Characters();
    const int needed = Tables().GetSummonRate(1).GetCount() + Tables().GetSummonRate(2).GetCount();
    // Enough for two levels with 5 to spare, but one call raises the level once and keeps the
    // rest. Setting the remaining experience again triggers the second rise and leaves 5.
    heroes.SetSummonExp(needed + 5);
    EXPECT_EQ(heroes.GetSummonLevel(), 2);
    heroes.SetSummonExp(heroes.GetSummonExp());
    EXPECT_EQ(heroes.GetSummonLevel(), 3);
    EXPECT_EQ(heroes.GetSummonExp(), 5);
    // Levels above 10 are cut to 10. There's nothing left to buy at that level, so experience
    // piles up instead of being spent.
    heroes.SetSummonLevel(12);
    EXPECT_EQ(heroes.GetSummonLevel(), 10);
    heroes.SetSummonExp(1000000);
    EXPECT_EQ(heroes.GetSummonExp(), 1000000);
}

TEST_F(SharedTest, PityGivesRewardsForNumberOfSummons)
{
    CharacterCollection& heroes = player.Characters();
    struct Case
    {
        int banner;
        std::int64_t summoned, received;
        int rewards;
        std::int64_t receivedAfter;
    };
    const int featured = Tables().GetSummonPickUps(SummonType::CHAR).back()->GetId();
    // The cases below expect different rules for banner 1 and the last banner, so they must not be
    // the same one.
    ASSERT_NE(featured, 1);
    // Banner 1 pays one reward per call for 2000 summons: 4100 - 2000 is enough, 4000 - 2001 is
    // one short, and 9000 still pays once. The featured banner pays for 3000 each and several at
    // once: 7500 open summons give two and move the count to 26000. With 19999 received it pays
    // none, though 7501 are open: these rewards start at 20000.
    for (const Case& entry : {Case{1, 4100, 2000, 1, 4000},
                              {1, 4000, 2001, 0, 2001},
                              {1, 9000, 0, 1, 2000},
                              {featured, 27500, 20000, 2, 26000},
                              {featured, 27500, 19999, 0, 19999}}) {
        SummonCounter& counter = *heroes.FindCounter(entry.banner);
        counter.SetCeilingCount(entry.summoned);
        counter.SetReceiveCount(entry.received);
        EXPECT_EQ(heroes.ReceiveCeiling(entry.banner), entry.rewards) << entry.summoned;
        EXPECT_EQ(counter.GetReceiveCount(), entry.receivedAfter) << entry.summoned;
    }
}

TEST_F(SharedTest, NewCardRecalculatesStats)
{
    // The flag is never lowered by the host, so it has to be cleared before each action.
    const auto isRecalculated = [this](auto addCard) {
        host.bRecalculated = false;
        addCard();
        return host.bRecalculated;
    };
    const auto mail = [this] {
        GrantRewards(player, {RewardEntry(GoodsType::CHAR, 40101, 1, 1)}, RewardAddType::USER_POST);
    };
    EXPECT_TRUE(isRecalculated(mail));
    EXPECT_FALSE(isRecalculated(mail)); // one more of the same
    // Reaching summon level 2 makes a level reward available, and its pet is a new card.
    player.Pets().SetSummonLevel(2);
    EXPECT_TRUE(isRecalculated([this] { player.Pets().ReceiveLevelReward(); }));
    // Enough copies for one combination, which makes the next figure a new card.
    player.Figures().GetFigureByOrder(0)->SetQuantity(GameConstants::FigureCardStep);
    EXPECT_TRUE(isRecalculated([this] { player.Figures().ComposeAll(); }));
}

TEST_F(SharedTest, BannerStepsAreClaimedOnce)
{
    CharacterCollection& heroes = player.Characters();
    const SummonPickUpRow& banner = *Tables().GetSummonPickUps(SummonType::CHAR).back();
    const auto& steps = banner.GetChoices();
    // Without a third step the call below couldn't show that claiming stops at the reached ones.
    ASSERT_GE(steps.size(), 3u);
    heroes.FindCounter(banner.GetId())->SetCeilingCount(steps[1].GetThreshold());
    EXPECT_TRUE(heroes.CanReceiveCeilingReward(banner.GetId()));
    EXPECT_EQ(heroes.ReceiveSteps(banner.GetId(), 2).size(), 2u); // the third isn't reached
    // The received count stops at the last step paid, not at the one asked for, so the third can
    // still be claimed later.
    EXPECT_EQ(heroes.FindCounter(banner.GetId())->GetReceiveCount(), steps[1].GetThreshold());
    EXPECT_FALSE(heroes.CanReceiveCeilingReward(banner.GetId()));
    EXPECT_TRUE(heroes.ReceiveSteps(banner.GetId(), 2).empty());
}

TEST_F(SharedTest, DrawReturnsCountsAndNewCards)
{
    PetCollection& pets = player.Pets();
    // Five rates of which just the last isn't zero, so the draws come from a small group of pets.
    const std::vector<float> onlyTop = {0, 0, 0, 0, 100};
    const auto draw = [&](int count, std::vector<float> rates) {
        return player.Host()
            .DrawAsync([&](DrawTransaction& transaction) { return pets.Draw(transaction, count, rates); })
            .Result();
    };
    const SummonResult first = draw(200, onlyTop);
    int drawn = 0;
    // Equal pets are merged into one entry with a count. The pets had no copies before, so
    // quantity and count must match.
    for (const SummonResultEntry& entry : first.entries) {
        drawn += entry.GetCount();
        EXPECT_EQ(pets.GetPet(entry.GetId())->GetQuantity(), entry.GetCount());
        EXPECT_FALSE(pets.GetPet(entry.GetId())->IsLocked());
    }
    EXPECT_EQ(drawn, 200);
    EXPECT_EQ(first.newIds.size(), first.entries.size());
    EXPECT_TRUE(std::ranges::is_sorted(first.newIds, std::greater{}));
    // Nothing is new now, provided the first 200 draws found every pet these rates can give. The
    // fixture's seed keeps that repeatable.
    EXPECT_TRUE(draw(200, onlyTop).newIds.empty());
    // With all rates at 0 the result is empty; no pet is picked as a fallback.
    EXPECT_TRUE(draw(50, {0, 0, 0, 0, 0}).entries.empty());
}

TEST_F(SharedTest, SummoningCostsCrystalsAndIsCounted)
{
    CharacterCollection& heroes = player.Characters();
    // Ten summons cost 1000, so twenty are one crystal short. The refusal gives no result but
    // shows a message, and the ten after it leave 999.
    player.Profile().SetGoods(GoodsType::CRYSTAL, 1999);
    EXPECT_FALSE(heroes.SummonAsync(20, 1).Result());
    EXPECT_EQ(host.messages.size(), 1u);
    EXPECT_TRUE(heroes.SummonAsync(10, 1).Result()->newIds.empty());
    EXPECT_TRUE(host.bRecalculated); // common ones count as well
    EXPECT_EQ(player.Profile().GetGoods(GoodsType::CRYSTAL), 999);
    EXPECT_EQ(heroes.GetSummonCountTotal(), 10);
    EXPECT_EQ(heroes.FindCounter(1)->GetCeilingCount(), 10);
    EXPECT_TRUE(host.bSaved);

    // The host reports the advert as watched, so another ten summons follow and the total goes
    // from 10 to 20.
    EXPECT_TRUE(heroes.SummonByAdvertAsync(1).Result());
    EXPECT_EQ(heroes.GetAdSummonCount(), 2);
    EXPECT_EQ(heroes.GetSummonCountTotal(), 20);
}

} // namespace
} // namespace lantern
