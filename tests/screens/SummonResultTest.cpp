// The summon screen, and its result: lanterns that open, with a hero in each.
#include "core/constants/Chance.h"
#include "features/characters/CharacterCollection.h"
#include "features/summon/CloverState.h"
#include "features/summon/screens/CloverButtons.h"
#include "features/summon/screens/UIPopupCloverSummonResult.h"
#include "features/summon/screens/UIPopupSummon.h"
#include "features/summon/screens/UIPopupSummonResult.h"
#include "features/summon/screens/UIPopupSummonResultIllu.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"
#include "ui/messages/UIPopupConfirm.h"

#include <algorithm>

namespace lantern {
namespace {

class SummonResultTest : public GameFixture
{
protected:
    static SummonOutcome DrawTen()
    {
        SummonOutcome outcome{.count = 10};
        for (const CharacterRow& hero : Tables().GetCharacters())
            if (outcome.result.entries.size() < 10)
                outcome.result.entries.Count(hero.GetId());
        return outcome;
    }
    static const UIPopupSummonResult& ShowTen() { return *Open<UIPopupSummonResult>(DrawTen()); }
    static long CountClosed(const UIPopupSummonResult& screen)
    {
        return std::ranges::count_if(screen.Find("Scroll View/Viewport/Content").GetChildren(), [](const auto& card) {
            return card->IsActiveSelf() && !card->Find("Icon")->IsActiveSelf();
        });
    }
};

// The screen stays on its tab, but not for the next player.
TEST_F(SummonResultTest, NextPlayerSeesNoLockedTab)
{
    Open<UIPopupSummon>()->Find<Button>("TabMain/Scroll View/Viewport/Content/Tab2").OnClick();
    EXPECT_EQ(Opened<UIPopupSummon>()->GetTableSummonPickUpInfo().GetType(), SummonType::PET);
    GameManager::Instance().ReStart();
    LoadPlayer(Player(), ReadPlayerFile("starter"));
    Player().SetLoaded(true);
    host.EnterLobby();
    EXPECT_EQ(Open<UIPopupSummon>()->GetTableSummonPickUpInfo().GetType(), SummonType::CHAR);
}

TEST_F(SummonResultTest, HighestSummonLevelShowsNoNextOne)
{
    Player().Characters().SetSummonLevel(GameConstants::SummonLevelMax);
    Player().Characters().SetSummonExp(30000);
    EXPECT_EQ(Open<UIPopupSummon>()->Find<Text>("MidInfo/Summon/Bar/Text").GetText(), "MAX");
}

// Only the previous and the next banner have pictures beside the selected one.
TEST_F(SummonResultTest, RewardOfAnyBannerHasADot)
{
    const auto& banners = Tables().GetSummonPickUps(SummonType::CHAR);
    const size_t withReward = banners.size() / 2;
    for (const SummonPickUpRow* banner : banners)
        Player().Characters().FindCounter(banner->GetId())->SetCeilingCount(0);
    Player().Characters().FindCounter(banners[withReward]->GetId())->SetCeilingCount(300);
    const auto& pages = Open<UIPopupSummon>()->Find("TabSummon/Mark").GetChildren(); // the first one is the template
    for (size_t page = 0; page < banners.size(); ++page)
        EXPECT_EQ(FindChild(*pages[page + 1], "Noti").IsActiveSelf(), page == withReward) << page;
}

TEST_F(SummonResultTest, LanternsLightUpOneAfterTheOtherAndOpenTogether)
{
    const auto& screen = ShowTen();
    const auto isLit = [](const auto& card) { return card->IsActiveSelf() && card->Find("Lantern/Shine")->IsActive(); };
    std::vector<long> lit; // in each frame, until they open
    for (; CountClosed(screen) == 10 && lit.size() < 100; RunFor(0.1))
        lit.push_back(std::ranges::count_if(screen.Find("Scroll View/Viewport/Content").GetChildren(), isLit));
    EXPECT_EQ(CountClosed(screen), 0);
    EXPECT_EQ(lit.front(), 0);
    EXPECT_TRUE(std::ranges::is_sorted(lit));
    EXPECT_GT(lit.back(), 5);
    EXPECT_LT(lit.size(), 10u);
}

TEST_F(SummonResultTest, TapOpensAllLanternsAtOnce)
{
    const auto& screen = ShowTen();
    RunFor(0.2);
    EXPECT_EQ(CountClosed(screen), 10);
    screen.Find<Button>("Skip").OnClick();
    EXPECT_EQ(CountClosed(screen), 0);
    RunFor(2); // nothing lights up any more
    EXPECT_EQ(CountClosed(screen), 0);
    EXPECT_FALSE(screen.Find("Skip").IsActive());
}

// Taps that skip the new heroes must not reach a button with a price, at any position and speed.
TEST_F(SummonResultTest, TappingThroughNewHeroesBuysNothing)
{
    constexpr double Crystals = 100000;
    SignInAsGuest();
    Open<UIPopupSummon>();
    SummonOutcome outcome = DrawTen();
    for (const char* price : {"btnAuto", "Bottom/btn300"})
        for (const size_t heroes : {1, 4})
            for (const double pause : {0.2, 0.5, 0.7, 1.0, 1.2}) {
                SCOPED_TRACE(fmt::format("{} {} {}", price, heroes, pause));
                Player().Profile().SetGoods(GoodsType::CRYSTAL, Crystals);
                const Vec2 position = ShowTen().Find(price).GetCanvasPosition();
                Opened<UIPopupSummonResult>()->OnClickEsc();
                outcome.result.newIds.clear();
                for (const SummonResultEntry& entry : outcome.result.entries)
                    if (outcome.result.newIds.size() < heroes)
                        outcome.result.newIds.push_back(entry.GetId());
                Open<UIPopupSummonResultIlluChar>(outcome);
                while (!Opened<UIPopupSummonResult>()) {
                    RunFor(pause);
                    Tap(position);
                }
                for (int tap = 0; tap < 3; ++tap) { // too many
                    RunFor(pause);
                    Tap(position);
                }
                RunFor(2);
                EXPECT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), Crystals);
                Tap(position);
                RunFor(1);
                EXPECT_LT(Player().Profile().GetGoods(GoodsType::CRYSTAL), Crystals);
                Player().Profile().SetGoods(GoodsType::CRYSTAL, 0); // auto would go on into the next case
                RunFor(1);
                UIManager::Instance().CloseScreens();
                Open<UIPopupSummon>();
            }
}

TEST_F(SummonResultTest, AutoSummonStopsDuringAnOutage)
{
    SignInAsGuest();
    Player().Profile().SetGoods(GoodsType::CRYSTAL, 5000);
    Open<UIPopupSummon>();
    const auto& screen = ShowTen();
    RunFor(2);
    DuringOutage([&] {
        screen.Find<Button>("btnAuto").OnClick();
        RunWithoutStore(5);
        EXPECT_TRUE(screen.Find("btnAuto/Check").IsActiveSelf());
        RunWithoutStore(65);
        EXPECT_FALSE(screen.Find("btnAuto/Check").IsActiveSelf());
        EXPECT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), 5000);
    });
}

// Its own message would replace the one that restarts the game.
TEST_F(SummonResultTest, AutoSummonEndsWithTheSession)
{
    SignInAsGuest();
    Player().Profile().SetGoods(GoodsType::CRYSTAL, 1500);
    Open<UIPopupSummon>();
    const auto& screen = ShowTen();
    RunFor(2);
    screen.Find<Button>("btnAuto").OnClick();
    RunFor(0.6);
    ASSERT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), 500);
    GameManager::Instance().RestartWithMessage(NetworkErrorKind::NONE);
    const Text& message = Opened<UIPopupConfirm>()->Find<Text>("Message");
    const std::string text = message.GetText();
    RunFor(3);
    EXPECT_EQ(message.GetText(), text);
}

// The button for ten continues the automatic draws, the one for two ends them.
TEST_F(SummonResultTest, ARowOfCloversGoesOnWhenItsButtonIsTapped)
{
    SignInAsGuest();
    Player().Profile().SetGoods(GoodsType::CLOVER_DROP, 1e6);
    DrawClovers(CloverButtons::MaxCount).Forget();
    RunFor(1);
    ASSERT_TRUE(Opened<UIPopupCloverSummonResult>());
    const auto& screen = *Opened<UIPopupCloverSummonResult>();
    screen.Find<Button>("Scroll View/Viewport/btnAuto").OnClick();
    for (const bool bRow : {true, false}) {
        SCOPED_TRACE(bRow);
        RunFor(0.5);
        screen.Find<Button>(bRow ? "Bottom/btn50" : "Bottom/btn10").OnClick();
        RunFor(2);
        const std::int64_t drawn = Player().Clover().GetSummonCount();
        RunFor(2);
        EXPECT_EQ(Player().Clover().GetSummonCount() > drawn, bRow);
    }
}

} // namespace
} // namespace lantern
