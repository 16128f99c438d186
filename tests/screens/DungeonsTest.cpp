// Runs every kind of battle and opens every ranking, so that incomplete new ones are noticed.
#include "battle/BattleTypeInfo.h"
#include "core/DungeonTable.h"
#include "core/GoodsInfo.h"
#include "engine/device/Log.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/ScrollView.h"
#include "features/arena/RankingService.h"
#include "features/arena/screens/UIPopupRanking.h"
#include "features/dungeons/AdvancementProgress.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "features/dungeons/screens/UIPopupAvoidDungeon.h"
#include "features/dungeons/screens/UIPopupBuyDungeon.h"
#include "features/dungeons/screens/UIPopupDungeon.h"
#include "features/dungeons/screens/UIPopupDungeonView.h"
#include "features/dungeons/TowerProgress.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "ui/shared/AutoButton.h"
#include "ui/shared/ResultScreen.h"

#include <cmath>
#include <fmt/format.h>

namespace lantern {
namespace {

// Rewards aren't saved: the access rules would refuse them.
class UnsavedHost : public GameHost
{
public:
    using GameHost::GameHost;
    Task<> SaveAsync() override { co_return; }
    Task<> SaveWithTimeoutAsync() override { co_return; }
    Task<> ConfirmWorldReachableAsync() override { co_return; }
    Task<bool> SaveDrawAsync() override { co_return false; }
    Task<> SaveArenaEntryAsync(BattleType) override { co_return; }
    void SaveInBackground() override {}
    void ScheduleSave(SaveKind) override {}
};

class DungeonsTest : public GameFixture
{
protected:
    void SetUp() override
    {
        GameFixture::SetUp();
        Cloud().Accounts().SignInAsGuest().Forget(); // finding opponents for a duel requires an account
        RunFor(1);
        Player().SetHost(&unsaved);
        SetLogSink([this](const std::string& problem) { problems += problem + "\n"; });
    }
    void TearDown() override
    {
        SetLogSink(nullptr);
        GameFixture::TearDown();
    }

    double Fight(BattleType type)
    {
        EnterBattleAsync(type).Forget();
        return FightOn(type);
    }

    // Kills all enemies, and ends a battle for time or damage after a while. Returns the highest score.
    double FightOn(BattleType type)
    {
        constexpr int LongEnough = 60; // frames
        BattleModeManager& fight = BattleModeManager::Get();
        double score = 0;
        bool bResisted = false; // enemies without strength are as good as none
        for (int frame = 0; frame < 600 && !UIManager::Instance().GetOpenPopup(GetBattleTypeInfo(type).result);
             ++frame) {
            RunFor(0.1);
            if (fight.GetBattleType() != type || fight.IsBattleHeld())
                continue;
            for (BattleUnit& unit : fight.GetTeam(TeamSide::ENEMY)) {
                bResisted = bResisted || !unit.IsDead();
                unit.ChangeHp(-1e300);
            }
            score = std::max(score, fight.GetBattleScore());
            if (frame > LongEnough && GetBattleTypeInfo(type).goal.count == 0)
                fight.EndBattle();
        }
        return bResisted ? score : 0;
    }

    UnsavedHost unsaved{Cloud()};
    std::string problems;
};

TEST_F(DungeonsTest, EveryBattleIsEnteredFoughtPaidAndShown)
{
    for (const BattleType type : EnumMembers<BattleType>()) {
        const PopupId result = GetBattleTypeInfo(type).result;
        if (result == PopupId::None || type == BattleType::GUILD_BOSS || type == BattleType::GUILD_WAR)
            continue; // those of a guild need one
        SCOPED_TRACE(EnumName(type));
        const DungeonInfo* dungeon = FindDungeonInfo(type);
        const bool bPurse = dungeon && GetGoodsInfo(dungeon->reward).inProfile;
        const double purse = bPurse ? Player().Profile().GetGoods(dungeon->reward) : 0;
        if (dungeon) {
            EXPECT_EQ(GetGoodsInfo(dungeon->ticket).dungeon, type);
            Player().Dungeons().GetDungeonRecord(type).SetTickets(3);
            Open<UIPopupDungeonView>(type);
        }

        EXPECT_GT(Fight(type), 0);
        UIPopupBase* screen = UIManager::Instance().GetOpenPopup(result);
        ASSERT_TRUE(screen) << problems;
        if (dungeon) {
            EXPECT_EQ(Player().Dungeons().GetDungeonRecord(type).GetTickets(), 2);
        }
        if (bPurse) {
            EXPECT_GT(Player().Profile().GetGoods(dungeon->reward), purse);
        }
        screen->OnClickEsc();
        UIManager::Instance().CloseScreens();
        EXPECT_EQ(std::exchange(problems, ""), "");
    }
}

// Only the last result opens in front of other screens, and never in front of the sleep screen.
TEST_F(DungeonsTest, AutoMatchResultsStayBehindOpenScreens)
{
    constexpr BattleType type = BattleType::TOWER;
    UIManager& ui = UIManager::Instance();
    for (const PopupId open : {PopupId::UIPopupChat, PopupId::UIPopupSleep}) {
        SCOPED_TRACE(EnumName(open));
        EnterBattleAsync(type).Forget();
        RunFor(0.5);
        ui.OpenScreen(open);
        const UIPopupBase* screen = ui.GetOpenPopup(open);
        const SceneObject& layer = *screen->GetObject().GetParent();
        for (const bool bAuto : {true, true, false}) {
            AutoOptions::Tower.Set(bAuto);
            const int floor = Player().Tower().GetIndex();
            FightOn(type);
            const UIPopupBase* result = ui.GetOpenPopup(GetBattleTypeInfo(type).result);
            ASSERT_TRUE(result);
            EXPECT_EQ(result->Find("Background/Dim").IsActiveSelf(), !bAuto);
            const bool bInFront = !bAuto && open != PopupId::UIPopupSleep;
            EXPECT_EQ(layer.GetChildren().back().get(), &(bInFront ? result : screen)->GetObject());
            const auto hasGoneOn = [&] { return !result->IsOpen() && BattleModeManager::Get().IsInDungeon() == bAuto; };
            for (int frame = 0; frame < 100 && !hasGoneOn(); ++frame)
                RunFor(0.1);
            EXPECT_TRUE(hasGoneOn());
            EXPECT_EQ(Player().Tower().GetIndex(), floor + 1);
            RunFor(0.2);
            EXPECT_TRUE(screen->IsOpen());
            EXPECT_EQ(ui.GetPopupCount(), 1);
        }
        ui.GetOpenPopup(open)->OnClickEsc();
    }
}

// The result's close button is where the next match would be started.
TEST_F(DungeonsTest, DoubleTapOnResultDoesntStartAMatch)
{
    constexpr Vec2 position{-150, -770};
    Fight(BattleType::GOLD_DUNGEON);
    for (const bool bSweep : {false, true}) {
        SCOPED_TRACE(bSweep);
        const UIManager& ui = UIManager::Instance();
        if (bSweep)
            ShowResult({.outcome = {.type = BattleType::GOLD_DUNGEON}}, bSweep);
        ASSERT_TRUE(ui.GetOpenPopup(PopupId::UIPopupDungeonResult));
        RunFor(1);
        Tap(position);
        RunFor(0.2);
        const UIPopupBase* dungeon = ui.GetOpenPopup(PopupId::UIPopupDungeonView);
        ASSERT_TRUE(dungeon);
        EXPECT_EQ(PointerInput::FindTarget(position), &dungeon->Find("btnEnter"));
        Tap(position);
        RunFor(1);
        EXPECT_FALSE(BattleModeManager::Get().IsInDungeon());
    }
    Tap(position);
    RunFor(1);
    EXPECT_TRUE(BattleModeManager::Get().IsInDungeon());
}

TEST_F(DungeonsTest, TapAfterResultClosedDoesntStartAMatch)
{
    Fight(BattleType::GOLD_DUNGEON);
    while (UIManager::Instance().GetOpenPopup(PopupId::UIPopupDungeonResult))
        RunFor(0.1);
    RunFor(0.2);
    Tap({-150, -770});
    RunFor(1);
    EXPECT_FALSE(BattleModeManager::Get().IsInDungeon());
}

TEST_F(DungeonsTest, QuickClearSpendsNoMoreTicketsThanAreLeft)
{
    DungeonProgress& record = Player().Dungeons().GetDungeonRecord(BattleType::GOLD_DUNGEON);
    record.SetFloorIndex(0);
    for (const int left : {1, 0}) {
        SCOPED_TRACE(left);
        record.SetTickets(3);
        Open<UIPopupDungeonView>(BattleType::GOLD_DUNGEON)->Find<Button>("btnSweep").OnClick();
        const auto* choice = Opened<UIPopupBuyDungeon>();
        ASSERT_TRUE(choice);
        choice->Find<Button>("Mid/BtnMax").OnClick();
        record.SetTickets(left);
        choice->Find<Button>("BtnOk").OnClick();
        RunFor(0.5);
        EXPECT_EQ(record.GetTickets(), 0);
        EXPECT_EQ(UIManager::Instance().GetOpenPopup(PopupId::UIPopupDungeonResult) != nullptr, left > 0);
        UIManager::Instance().CloseScreens();
    }
}

TEST_F(DungeonsTest, NextTrialIsVisibleAfterVictories)
{
    constexpr int Wins = 10;
    Player().Advancement().SetStep(0);
    const auto* dungeons = Open<UIPopupDungeon>();
    dungeons->Find<Button>("Tab/Scroll View/Viewport/Content/Tab7").OnClick();
    RunFor(0.2);
    Player().Advancement().SetStep(Wins);
    UIManager::Instance().RefreshScreen(PopupId::UIPopupDungeon);
    RunFor(0.2);
    auto& list = dungeons->Find<ScrollView>("Tab7/Scroll View");
    const float scroll = list.GetScroll();
    list.ScrollIntoView(*list.GetContent().GetChildren()[Wins + 1]); // after the hidden template
    EXPECT_EQ(list.GetScroll(), scroll);
}

// For example the reason why automatic matches have ended.
TEST_F(DungeonsTest, MessageDuringFadeIsShownAfterwards)
{
    UIManager& ui = UIManager::Instance();
    ShowMessage(TextId::NoGoldenKeys);
    ui.ShowScreenFadeDark(1);
    RunFor(1.8);
    EXPECT_TRUE(ui.GetMessageSystemActive());
    RunFor(1);
    EXPECT_FALSE(ui.GetMessageSystemActive());
}

TEST_F(DungeonsTest, ResultWithoutScoreShowsNoVictoryEffects)
{
    EnterBattleAsync(BattleType::TOUCH_DUNGEON).Forget();
    RunFor(0.5);
    BattleModeManager::Get().EndBattle();
    RunFor(1);
    const UIPopupBase* result = UIManager::Instance().GetOpenPopup(PopupId::UIPopupDungeonResult);
    ASSERT_TRUE(result);
    EXPECT_FALSE(result->Find("Background/Rays").IsActiveSelf());
}

TEST_F(DungeonsTest, DodgeRunCountsTheTimeThatIsShown)
{
    Player().AvoidDungeon().Reset();
    const auto* run = Open<UIPopupAvoidDungeon>();
    for (int i = 0; i < 1000 && !run->Find("Result").IsActiveSelf(); ++i)
        RunWithoutStore(0.1);
    const double best = Player().AvoidDungeon().GetBestTime();
    EXPECT_GT(best, 0);
    EXPECT_EQ(best, std::round(best * 100) / 100);
}

TEST_F(DungeonsTest, EveryRankingOpensAndPaysOnceADay)
{
    SignInAsGuest(); // reading rankings requires an account
    Player().Profile().SetStage(20000);
    UIManager::Instance().CloseScreens();
    Open<UIPopupRanking>();
    const auto& screen = *Opened<UIPopupRanking>();
    int tab = 0;
    for (const RankingInfo& ranking : RankingService::GetInfos()) {
        SCOPED_TRACE(ranking.document);
        screen.Find<Button>(fmt::format("Tab/Tab{}", ++tab)).OnClick();
        RunFor(0.5);
        screen.Find<Button>("MyRanking/btnInfo").OnClick();
        EXPECT_TRUE(Player().Rankings().CanReceiveReward(ranking.type, false));
        screen.Find<Button>("MyRanking/btnReward").OnClick();
        RunFor(1);
        EXPECT_FALSE(Player().Rankings().CanReceiveReward(ranking.type, false));
        EXPECT_EQ(std::exchange(problems, ""), "");
    }
}

} // namespace
} // namespace lantern
