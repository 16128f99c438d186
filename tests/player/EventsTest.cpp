// Quests, guide, story, missions, passes, mails and periodic resets.
#include "core/constants/Events.h"

#include "core/constants/Chance.h"
#include "core/constants/Party.h"
#include "core/GameDate.h"
#include "features/arena/RankingService.h"
#include "features/characters/CharacterCollection.h"
#include "features/events/AttendanceState.h"
#include "features/events/EventStatus.h"
#include "features/events/GuideMissionTracker.h"
#include "features/events/GuideProgress.h"
#include "features/events/HotTimeState.h"
#include "features/events/PostBox.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/SevenDayState.h"
#include "features/events/StoryProgress.h"
#include "features/guild/GuildMembership.h"
#include "features/shop/AdBuffState.h"
#include "features/shop/EventPassProgress.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerFile.h"
#include "player/PlayerProfile.h"
#include "PlayerFixture.h"

#include <algorithm>
#include <ranges>

namespace lantern {
namespace {

// Drives the event features of one player by moving the clock and adding progress, and checks what
// they count, pay and reset. Tasks share a pattern: progress is added up to the goal, Receive pays
// and moves on to the next task, and a tick after a time skip runs the resets. The guide comes
// first, then the story, then the missions, so tests of later parts finish the earlier ones with
// FinishGuide and FinishStory. Expected dates follow from the start of the clock, Friday, 25
// December 2026, a quarter past ten.
class EventsTest : public PlayerFixture
{
protected:
    // The result of the search is dereferenced without a check for the end, so the tables must
    // hold a quest of this type and kind. With several, the first one is taken.
    QuestProgress& FindQuest(QuestType type, QuestProgressKind kind)
    {
        const auto& quests = player.Quests().GetQuests(type);
        return **std::ranges::find_if(
            quests, [kind](const QuestProgress* quest) { return quest->GetRow().GetProgressType() == kind; });
    }
    // Ticks after each day rather than once at the end, so that features which count days see all
    // of them.
    void NextDays(int days)
    {
        for (int day = 0; day < days; ++day) {
            SkipHours(24);
            player.Profile().Tick();
        }
    }
    // Gives each task its whole goal at once and receives it, which makes the next one current,
    // until the state leaves GUIDE. The rewards go to a local list and are dropped, as callers
    // need just the state that is reached.
    void FinishGuide()
    {
        RewardList rewards;
        while (player.Guide().GetState() == GuideState::GUIDE) {
            const GuideRow& row = player.Guide().GetCurrent().GetRow();
            player.Guide().AddProgress(row.GetProgressType(), row.GetProgress());
            player.Guide().Receive(rewards);
        }
    }
    // Completes the due steps of the story, up to the first one of this kind.
    void FinishStory(RewardList& rewards, StoryProgressType end = StoryProgressType::NONE)
    {
        // Receiving the last due step changes the state, which ends the loop. A step of the kind
        // in end stays current and untouched, so that the caller can fulfil it by real actions.
        while (player.Guide().GetState() == GuideState::STORY) {
            const StoryRow& row = player.Story().GetCurrent()->GetRow();
            if (row.GetProgressType() == end)
                return;
            player.Story().AddProgress(row.GetProgressType(), row.GetProgress());
            player.Story().Receive(rewards);
        }
    }
};

TEST_F(EventsTest, DailyQuestsStopAtGoalAndRepeatableOnesContinue)
{
    QuestProgressBook& book = player.Quests();
    QuestProgress& day = FindQuest(QuestType::DAY, QuestProgressKind::MONSTER_KILL);
    QuestProgress& repeat = FindQuest(QuestType::REPEAT, QuestProgressKind::MONSTER_KILL);
    // The quest that counts cleared daily quests may already stand above zero, so the check below
    // compares with this start.
    const std::int64_t cleared = FindQuest(QuestType::DAY, QuestProgressKind::CLEAR_DAY_QUEST).GetProgress();
    // Enough to pass the daily goal and to fill the repeatable quest three times, with one to
    // spare. With goals of 100 and 50 this is max(100, 150) + 1 = 151.
    const std::int64_t goal = std::max(day.GetRow().GetProgress(), repeat.GetRow().GetProgress() * 3) + 1;
    book.AddQuestProgress(QuestProgressKind::MONSTER_KILL, goal);
    // Comes after the daily goal was reached: it must neither raise that quest further nor count
    // it as cleared a second time.
    book.AddQuestProgress(QuestProgressKind::MONSTER_KILL, 1);
    EXPECT_EQ(day.GetProgress(), day.GetRow().GetProgress());
    EXPECT_EQ(FindQuest(QuestType::DAY, QuestProgressKind::CLEAR_DAY_QUEST).GetProgress(), cleared + 1);

    RewardList rewards;
    book.Receive(day, rewards);
    book.Receive(day, rewards);
    EXPECT_EQ(rewards.size(), 2u);
    rewards.clear();
    book.Receive(repeat, rewards);
    // One call pays all full rounds and keeps the remainder. In the example with a goal of 50, 152
    // kills give 3 entries and leave 2.
    EXPECT_EQ(std::ssize(rewards), (goal + 1) / repeat.GetRow().GetProgress());
    EXPECT_EQ(repeat.GetProgress(), (goal + 1) % repeat.GetRow().GetProgress());
    EXPECT_FALSE(repeat.IsReceived());

    // The new day clears the daily quests, and the same tick already counts as the access of that
    // day.
    NextDays(1);
    EXPECT_EQ(day.GetProgress(), 0);
    EXPECT_FALSE(day.IsReceived());
    EXPECT_TRUE(FindQuest(QuestType::DAY, QuestProgressKind::DAILY_ACCESS).IsComplete());
}

TEST_F(EventsTest, GuideIsFollowedByStoryAndMissions)
{
    GuideProgress& guide = player.Guide();
    const GuideProgressType first = guide.GetCurrent().GetRow().GetProgressType();
    guide.AddProgress(GuideProgressType::NICKNAME, 1); // not the current task
    EXPECT_EQ(guide.GetCurrent().GetCount(), 0);
    // Far more than the task asks for; the count has to stop at the goal.
    guide.AddProgress(first, 1000000);
    EXPECT_EQ(guide.GetCurrent().GetCount(), guide.GetCurrent().GetRow().GetProgress());

    player.Profile().SetStage(100);
    FinishGuide();
    EXPECT_EQ(guide.GetCurrent().GetId(), GameConstants::GuideEndId);
    EXPECT_EQ(guide.GetState(), GuideState::STORY);
    RewardList rewards;
    // Nothing was added to the first story step yet, so receiving it must pay nothing and must not
    // skip it.
    player.Story().Receive(rewards);
    EXPECT_TRUE(rewards.empty());
    FinishStory(rewards);
    EXPECT_FALSE(rewards.empty());
    EXPECT_EQ(guide.GetState(), GuideState::MISSION);

    // Pet missions are skipped while pets are locked, and each round requires sixty stages more.
    GuideMissionTracker& missions = player.GuideMission();
    rewards.clear();
    std::int64_t asked = missions.GetCurrent().GetStage();
    // The id returns to the first mission when a round is over, which is where the stage that is
    // asked for has to have grown. Twelve missions must give twelve rewards, one for each.
    for (int mission = 0; mission < 12; ++mission) {
        EXPECT_NE(missions.GetCurrent().GetKind(), MissionProgressType::PET_SUMMON);
        missions.AddGuideProgress(missions.GetCurrent().GetKind(), missions.GetCurrent().GetGoal());
        missions.Receive(rewards);
        // The expected stage is raised inside the check. This works because the macro evaluates
        // its arguments once.
        if (missions.GetCurrent().GetId() == GameConstants::FirstGuideMissionId)
            EXPECT_EQ(missions.GetCurrent().GetStage(), asked += 60);
    }
    EXPECT_EQ(rewards.size(), 12u);
    EXPECT_GT(asked, 160);
}

// All levels are those of a new player, as if they had been reset since the task was completed.
TEST_F(EventsTest, GuideTasksKeepTheirProgressAfterRestart)
{
    player.Characters().GetCharacter(GameConstants::StartCharacterIds.front())->SetTranscend(1);
    Document saved = WritePlayer(player);
    for (int id = GameConstants::FirstGuideId; id < GameConstants::GuideEndId; ++id) {
        const std::int64_t goal = Tables().GetGuide(id).GetProgress();
        // One unit stands for a task just begun, the goal for one completed but not yet received.
        for (const std::int64_t progress : {std::int64_t(1), goal}) {
            saved.Map("Guide").Set("ID", id).Set("Progress", progress);
            LoadPlayer(player, saved);
            // Both calls may look at the player's present levels, which are lower than the saved
            // progress suggests. Neither may overwrite the progress that was loaded.
            player.Guide().Advance();
            player.Guide().StartCurrentGuide();
            EXPECT_EQ(player.Guide().GetCurrent().GetCount(), progress) << "of " << goal << " in task " << id;
        }
    }
}

TEST_F(EventsTest, StageMissionAfterStoryCountsStagesReachedBefore)
{
    FinishGuide();
    GuideMissionTracker& missions = player.GuideMission();
    RewardList rewards;
    // Works through the missions until one asks for a stage. The stage rises by 100 each time, and
    // the state must be STORY before FinishStory, which otherwise returns at once without doing a
    // step.
    while (missions.GetCurrent().GetKind() != MissionProgressType::STAGE) {
        player.Profile().SetStage(player.Profile().GetStage() + 100);
        missions.AddGuideProgress(missions.GetCurrent().GetKind(), missions.GetCurrent().GetGoal());
        missions.Receive(rewards);
        EXPECT_EQ(player.Guide().GetState(), GuideState::STORY);
        FinishStory(rewards);
    }
    // No progress was added to this mission: the stages reached during the earlier ones have to
    // count.
    EXPECT_TRUE(missions.IsComplete());
}

TEST_F(EventsTest, StoryCountsHeroesOfSelectedParty)
{
    player.Profile().SetStage(100);
    FinishGuide();
    RewardList rewards;
    // Leaves the step that asks for equipped heroes open, so that the decks below have to complete
    // it.
    FinishStory(rewards, StoryProgressType::EQUIP_CHAR);
    CharacterCollection& heroes = player.Characters();
    // Fills the second deck while the first one is still selected, with as many heroes as the step
    // asks for.
    for (int slot = 0; slot < player.Story().GetCurrent()->GetRow().GetProgress(); ++slot)
        heroes.SetDeckSlot(1, slot, heroes.GetCharacters().GetOrder()[slot]->GetId());
    EXPECT_FALSE(player.Story().IsCurrentComplete());
    heroes.SetCurrentDeckIndex(1);
    EXPECT_TRUE(player.Story().IsCurrentComplete());
    // Going back to the first deck, which was not enough before, must not undo a step that was
    // completed once.
    heroes.SetCurrentDeckIndex(0);
    EXPECT_TRUE(player.Story().IsCurrentComplete());
    player.Story().CheckStory(); // after a restart
    EXPECT_TRUE(player.Story().IsCurrentComplete());
}

// Players without savings must not get stuck.
TEST_F(EventsTest, GuideRewardsCoverNextStepsCost)
{
    // Tells which goods a step uses up, and how many. Kinds are looked up by name, because guide
    // and story have different enums but share this table. A kind that costs nothing gives an
    // empty entry, whose count of zero makes the check skip it.
    const auto findPrice = [](std::string_view kind, std::int64_t count) -> RewardEntry {
        constexpr std::pair<std::string_view, GoodsType> Goods[] = {
            {"CHAR_SUMMON", GoodsType::CRYSTAL},
            {"CLOVER_SUMMON", GoodsType::CLOVER_DROP},
            {"GOLD_DUNGEON", GoodsType::GOLD_TICKET},
            {"EXP_DUNGEON", GoodsType::EXP_TICKET},
            {"WORLDBOSS_DUNGEON", GoodsType::WORLDBOSS_TICKET},
            {"DAILY_DUNGEON", GoodsType::DAILY_DUNGEON_TICKET},
            {"TREASURE_CHAR_DUNGEON", GoodsType::TREASURE_CHAR_TICKET},
            {"TREASURE_PET_DUNGEON", GoodsType::TREASURE_PET_TICKET},
            {"RELIC_DUNGEON", GoodsType::RELIC_DUNGEON_TICKET},
            {"ARENA_DUNGEON", GoodsType::ARENA_TICKET},
            {"ARENA_GLOBAL_DUNGEON", GoodsType::ARENA_GLOBAL_TICKET},
            {"IFRIT_DUNGEON", GoodsType::IFRIT_DUNGEON_TICKET},
            {"TOTEM_DUNGEON", GoodsType::TOTEM_DUNGEON_TICKET},
            {"FIGURE_DUNGEON", GoodsType::FIGURE_DUNGEON_TICKET},
            {"BREAKTHROUGH_DUNGEON", GoodsType::BREAKTHROUGH_TICKET},
            {"BOSS_RAID_DUNGEON", GoodsType::BOSS_RAID_TICKET},
        };
        const auto* goods = std::ranges::find(Goods, kind, &std::pair<std::string_view, GoodsType>::first);
        if (goods == std::end(Goods))
            return {};
        constexpr int PerSummon = 100; // crystals, or drops for a clover
        // Ten summons cost 10 * 100 = 1000 crystals or drops, while two runs of a dungeon cost two
        // tickets.
        return {goods->second, kind.ends_with("_SUMMON") ? count * PerSummon : count};
    };
    // Holds the first reward of the row checked before, which has to pay for the row at hand. It
    // starts empty, so a price in the very first row would fail.
    RewardEntry paid;
    int prices = 0;
    const auto check = [&](const auto& row) {
        const RewardEntry price = findPrice(EnumName(row.GetProgressType()), row.GetProgress());
        if (price.GetMaxCount() > 0) {
            EXPECT_EQ(paid.GetGoodsType(), price.GetGoodsType()) << row.GetId();
            EXPECT_GE(paid.GetMinCount(), price.GetMaxCount()) << row.GetId();
            ++prices;
        }
        // Further rewards of a row are not looked at, so goods for the next step have to be the
        // first entry.
        paid = row.GetRewards().front();
    };
    for (int id = GameConstants::FirstGuideId; id < GameConstants::GuideEndId; ++id)
        check(Tables().GetGuide(id));
    // Exact counts guard the lookup by name: a renamed kind would be taken as free and slip
    // through the checks above. The story adds 17 prices to these 16.
    EXPECT_EQ(prices, 16);
    // The first story row is left out, so the second one is measured against the reward of the
    // last guide task.
    for (const StoryRow& row : Tables().GetStoryRows() | std::views::drop(1))
        check(row);
    EXPECT_EQ(prices, 33);
}

TEST_F(EventsTest, PassStepsAreClaimedInOrderAndAgainByBuyers)
{
    EventPassProgress& passes = player.PassProgress();
    const auto& steps = passes.GetSteps(PassType::STAGE1);
    ASSERT_GE(steps.size(), 3u);
    // Exactly the value of the second step, so two steps can be claimed and the third can't.
    player.Profile().SetStage(steps[1].GetRow().GetValue());
    EXPECT_TRUE(passes.Receive(PassType::STAGE1, 1, true).empty()); // not its turn
    EXPECT_FALSE(passes.Receive(PassType::STAGE1, 0, true).empty());
    EXPECT_TRUE(passes.Receive(PassType::STAGE1, 0, true).empty());
    // The last argument selects the free line or that of buyers. Without a purchase the second one
    // pays nothing, even for a step that was reached.
    EXPECT_TRUE(passes.Receive(PassType::STAGE1, 0, false).empty());
    passes.ReceiveAll(PassType::STAGE1);
    EXPECT_EQ(passes.CountClaimedSteps(PassType::STAGE1, true), 2);
    EXPECT_FALSE(passes.HasClaimableStep(PassType::STAGE1));

    // The number of the pass type is also the id of its product. Steps reached before the purchase
    // become claimable for the buyer afterwards.
    player.ShopPurchases().SetBuyCount(ToInt(PassType::STAGE1), 1);
    EXPECT_TRUE(passes.HasReceivableLevelOrStageStep());
    passes.ReceiveAll(PassType::STAGE1);
    EXPECT_EQ(passes.CountClaimedSteps(PassType::STAGE1, false), 2);
}

TEST_F(EventsTest, AttendanceStartsWithFirstRewardAndRepeats)
{
    AttendanceState& attendance = player.Attendance();
    // Attendance waits at its first step until that is claimed, while the seven days count on
    // regardless.
    NextDays(2);
    EXPECT_EQ(attendance.GetDayIndex(), 0);
    EXPECT_EQ(player.SevenDay().GetDay(), 2); // counts from the first day on
    EXPECT_FALSE(player.PassProgress().ReceiveAll(PassType::ATTEND).empty());
    player.ShopPurchases().SetBuyCount(ToInt(PassType::ATTEND), 1);
    const int days = static_cast<int>(player.PassProgress().GetSteps(PassType::ATTEND).size());
    // The index ends one past the last step and stays there, since the steps for buyers were not
    // claimed yet.
    NextDays(days);
    EXPECT_EQ(attendance.GetDayIndex(), days); // something is left to take
    player.PassProgress().ReceiveAll(PassType::ATTEND);
    // With all steps taken, the next day starts a new round. The purchase ends with the old round
    // and has to be made again.
    NextDays(1);
    EXPECT_EQ(attendance.GetDayIndex(), 0);
    EXPECT_TRUE(attendance.HasReceivablePassStep());
    EXPECT_FALSE(player.PassProgress().IsBought(PassType::ATTEND));
    // More days have passed by now, but the count stops at the last one.
    EXPECT_EQ(player.SevenDay().GetDay(), GameConstants::SevenDayCount);
}

TEST_F(EventsTest, FreeMailsArriveAtTheirHours)
{
    PostBox& post = player.PostBox(); // it is a quarter past ten
    post.Tick();
    // These are the mail of nine o'clock and that of yesterday evening, which stays until six
    // o'clock today.
    EXPECT_EQ(post.ReceiveAll().size(), 2u);
    // A quarter past five is still before the evening mail, which the next hour brings. Fifteen
    // hours after that it is a quarter past nine, time for the morning mail.
    SkipHours(7);
    post.Tick();
    EXPECT_FALSE(post.HasReceivable());
    SkipHours(1);
    post.Tick();
    EXPECT_EQ(post.ReceiveAll().size(), 1u);
    SkipHours(15);
    post.Tick();
    EXPECT_EQ(post.ReceiveAll().size(), 1u);
}

TEST_F(EventsTest, MonthlyProductsSendDailyMailsUntilTheyExpire)
{
    constexpr int Product = GameConstants::ProductIdMonthCrystal;
    // Takes the free mails out of the way, so that the next call returns those of the product
    // alone.
    player.PostBox().Tick();
    player.PostBox().ReceiveAll();
    // For products that run for a month, the buy count holds the date of their end instead of a
    // number.
    player.ShopPurchases().SetBuyCount(Product, 20270123); // thirty days, the 25th included
    player.PostBox().AddMonthlyProductMails(PostMailKind::MONTH_CRYSTAL, true);
    EXPECT_EQ(player.PostBox().ReceiveAll(),
              (RewardList{RewardEntry(GoodsType::CRYSTAL, 10000), RewardEntry(GoodsType::CRYSTAL, 6000)}));
    // 25 December plus 29 days is 23 January, the stored end, and on that day the product no
    // longer counts as running.
    NextDays(29);
    EXPECT_FALSE(player.ShopPurchases().IsRunning(Product));
    // Three days beyond the end must not add further mails of the product.
    NextDays(3);
    const auto& mails = player.PostBox().GetMails();
    EXPECT_EQ(std::ranges::count(mails, PostMailKind::MONTH_CRYSTAL, &PostMailEntry::GetType), 29);
    EXPECT_EQ(mails.back().GetDayValue(), 0);
}

// The clock is twenty days ahead for a while, and all features store dates from it.
TEST_F(EventsTest, WrongClockNeitherBlocksNorGrantsRewards)
{
    constexpr int Product = GameConstants::ProductIdMonthDungeon;
    player.SetLoaded(true);
    player.Guild().SetGuildName("Owls");
    player.Guild().SetJoinState(GuildJoinState::JOINED);
    player.ShopPurchases().SetBuyCount(Product, 20270110); // runs out while the clock is ahead
    // Twenty frames of a tenth are two seconds of play, so checks that don't run in each frame get
    // their turn after the jump.
    const auto skip = [this](int hours) {
        SkipHours(hours);
        for (int frame = 0; frame < 20; ++frame) {
            Clock::Get().Advance(0.1);
            player.Tick();
        }
    };
    // It is now 14 January, a quarter past one, and the product ended four days ago.
    skip(20 * 24 + 3);
    player.AdBuffs().Activate(AdBuffType::GOLD);
    player.Guild().SetAttendDate(GameUtil::GetServerDateKey());
    player.Guild().SetQuitDate(GameUtil::GetServerDateKey());
    player.Rankings().SetRewardDate(BattleType::LOBBY_STAGE_BOSS, GameUtil::GetServerDateKey());
    player.PostBox().ReceiveAll();
    player.Profile().SetGoods(GoodsType::DAILY_DUNGEON_TICKET, 0);

    // Back to 25 December, one hour after the start. Dates stored in between now lie in the future
    // and have to be corrected.
    skip(-20 * 24 - 2);
    // The end was stored twenty days ahead. It is cut to an hour from now, or the buff would last
    // for weeks.
    EXPECT_LE(player.AdBuffs().GetEndTime(AdBuffType::GOLD), GameUtil::GetServerTimeSeconds() + 3600);
    // The correction itself must not count as a new day, which would refill the tickets and send
    // mails again.
    EXPECT_EQ(player.Profile().GetGoods(GoodsType::DAILY_DUNGEON_TICKET), 0);
    EXPECT_FALSE(player.PostBox().HasReceivable());
    EXPECT_FALSE(player.Guild().CanAttend());
    // The end of the product is a real date and has to survive the time in which it seemed to be
    // over.
    EXPECT_TRUE(player.ShopPurchases().IsRunning(Product));

    // This is the first real new day, and all daily things have to work again although later dates
    // had been stored.
    skip(25);
    EXPECT_EQ(player.Profile().GetGoods(GoodsType::DAILY_DUNGEON_TICKET), 2);
    EXPECT_TRUE(player.Guild().CanAttend());
    EXPECT_FALSE(player.Guild().HasLeftToday());
    EXPECT_LT(player.Rankings().GetRewardDate(BattleType::LOBBY_STAGE_BOSS), GameUtil::GetServerDateKey());
    EXPECT_EQ(player.PostBox().ReceiveAll().size(), 3u) << "two free mails and that of the product";
    // The keys of week and month had moved into January as well. Left there, they would hold back
    // the next resets.
    EXPECT_LT(player.Profile().GetServerTimeWeek(), 20270105);
    EXPECT_EQ(player.Profile().GetServerTimeMonth(), 202612);
}

TEST_F(EventsTest, PurchaseLimitsResetWithTheirPeriod)
{
    ShopPurchaseState& shop = player.ShopPurchases();
    std::map<ShopLimitType, int> products;
    for (const ShopType category : EnumMembers<ShopType>())
        for (const ShopProductRow& product : Tables().GetShopProducts(category))
            products.emplace(product.GetLimitType(), product.GetId());
    using enum ShopLimitType;
    for (const ShopLimitType limit : {ACCOUNT, DAY, WEEKLY, MONTH})
        shop.SetBuyCount(products.at(limit), 1);
    // One digit for each limit in the order account, day, week, month: "1011" means that just the
    // daily count was cleared.
    const auto bought = [&] {
        std::string counts;
        for (const ShopLimitType limit : {ACCOUNT, DAY, WEEKLY, MONTH})
            counts += std::to_string(shop.GetBuyCount(products.at(limit)));
        return counts;
    };
    NextDays(2); // Sunday
    EXPECT_EQ(bought(), "1011");
    // Monday, 28 December, starts a new week. Four days later it is 1 January, and the monthly
    // count goes too, while the one of the account stays.
    NextDays(1);
    EXPECT_EQ(bought(), "1001");
    NextDays(4); // 2027
    EXPECT_EQ(bought(), "1000");
}

TEST_F(EventsTest, AdBuffsLastAnHourAndGainExperience)
{
    AdBuffState& buffs = player.AdBuffs();
    buffs.Activate(AdBuffType::GOLD);
    // Level 0 needs 5000, which leaves 15000 of the 20000. One call raises one level at most, and
    // the buff that is not active gains nothing.
    buffs.AddExpAsync(20000);
    EXPECT_EQ(buffs.GetLevel(AdBuffType::GOLD), 1); // one at a time
    EXPECT_EQ(buffs.GetExp(AdBuffType::GOLD), 15000);
    EXPECT_EQ(buffs.GetLevel(AdBuffType::ATK), 0);
    EXPECT_EQ(buffs.GetBonusPercent(AdBuffType::GOLD), 33);
    // The first tick takes up the activation. With the flag cleared, the second one shows that an
    // unchanged buff doesn't cause a recalculation.
    buffs.Tick();
    host.bRecalculated = false;
    buffs.Tick();
    EXPECT_FALSE(host.bRecalculated);
    SkipHours(2);
    // Activity follows the clock at once, but the stats are recalculated by the tick that notices
    // the end.
    EXPECT_FALSE(buffs.IsActive(AdBuffType::GOLD));
    buffs.Tick();
    EXPECT_TRUE(host.bRecalculated);

    AdBuffRecord buff;
    // The need grows with the level up to a million, where it stays for levels 42 and 150 alike.
    const std::pair<int, int> needed[] = {{0, 5000}, {9, 50000}, {10, 60000}, {42, 1000000}, {150, 1000000}};
    for (const auto& [level, exp] : needed) {
        buff.SetLevel(level);
        EXPECT_EQ(buff.GetExpRequired(), exp) << level;
    }
    // The bonus for beginners shrinks with the best stage, from 1000 percent at stage 1 to nothing
    // at 10000.
    const std::pair<int, float> start[] = {{1, 1000}, {9999, 1}, {10000, 0}};
    for (const auto& [stage, percent] : start) {
        player.Profile().SetStageBest(stage);
        EXPECT_EQ(buffs.GetStartBonusPercent(), percent) << stage;
    }
}

TEST_F(EventsTest, EventResetClearsAllProgress)
{
    PlayerProfile& profile = player.Profile();
    profile.SetGoods(GoodsType::DICE, 20);
    // Leaves 15 dice and 5 used ones, so the reset has to clear both counters for their sum to be
    // zero.
    profile.AddGoods(GoodsType::DICE, -5);
    player.Events().SetDiceIndex(40); // beyond the board
    EXPECT_EQ(player.Events().GetDiceIndex(), GameConstants::DiceBoardCellCount - 1);
    player.Events().SetDiceFinishCount(3);
    player.Events().SetStageCount(EventType::EVENT_DUNGEON02, 10);
    player.Events().ResetEventProgress(EventType::DICE);
    EXPECT_EQ(player.Events().GetDiceIndex() + player.Events().GetDiceFinishCount(), 0);
    EXPECT_EQ(profile.GetGoods(GoodsType::DICE) + profile.GetUsedGoods(GoodsType::DICE), 0);
    // Resetting one event must leave the other alone. The pass of the dungeon event reads its
    // progress from the stage count, so it goes back to zero with it.
    EXPECT_EQ(player.PassProgress().GetPassProgress(PassType::EVENT_DUNGEON02), 10);
    player.Events().ResetEventProgress(EventType::EVENT_DUNGEON02);
    EXPECT_EQ(player.PassProgress().GetPassProgress(PassType::EVENT_DUNGEON02), 0);
}

} // namespace
} // namespace lantern
