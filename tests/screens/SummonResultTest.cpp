// The lanterns from which summoned heroes come.
#include "engine/documents/DocumentDatabase.h"
#include "features/summon/screens/UIPopupSummon.h"
#include "features/summon/screens/UIPopupSummonResult.h"
#include "features/summon/screens/UIPopupSummonResultIllu.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"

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

TEST_F(SummonResultTest, LanternsLightUpOneAfterTheOtherAndOpenTogether)
{
    const auto& screen = ShowTen();
    const auto isLit = [](const auto& card) { return card->IsActiveSelf() && card->Find("Lantern/Shine")->IsActive(); };
    std::vector<long> lit; // in each frame, until they open
    for (; CountClosed(screen) == 10 && lit.size() < 100; Frames(0.1))
        lit.push_back(std::ranges::count_if(screen.Find("Scroll View/Viewport/Content").GetChildren(), isLit));
    EXPECT_EQ(CountClosed(screen), 0);
    EXPECT_EQ(lit.front(), 0);
    EXPECT_TRUE(std::ranges::is_sorted(lit));
    EXPECT_GT(lit.back(), 5);
    EXPECT_LT(lit.size(), 10u);
}

TEST_F(SummonResultTest, ATapOpensThemAtOnce)
{
    const auto& screen = ShowTen();
    Frames(0.2);
    EXPECT_EQ(CountClosed(screen), 10);
    screen.Find<Button>("Skip").OnClick();
    EXPECT_EQ(CountClosed(screen), 0);
    Frames(2); // nothing lights up any more
    EXPECT_EQ(CountClosed(screen), 0);
    EXPECT_FALSE(screen.Find("Skip").IsActive());
}

TEST_F(SummonResultTest, WhoTapsThroughHisNewHeroesBuysNothing)
{
    SignInAsGuest();
    Open<UIPopupSummon>();
    SummonOutcome outcome = DrawTen();
    for (const SummonResultEntry& entry : outcome.result.entries)
        outcome.result.newIds.push_back(entry.GetId());
    const Vec2 summon = ShowTen().Find("Bottom/btn300").GetCanvasPosition(); // where his thumb may still be
    Opened<UIPopupSummonResult>()->OnClickEsc();
    for (const double pause : {0.2, 0.4, 0.7}) {
        SCOPED_TRACE(pause);
        Player().Profile().SetGoods(GoodsType::CRYSTAL, 100000);
        const Vec2 next = Open<UIPopupSummonResultIlluChar>(outcome)->Find("Next").GetCanvasPosition();
        for (int tap = 0; tap < 20; ++tap) {
            Frames(pause);
            Tap(next);
        }
        EXPECT_TRUE(Opened<UIPopupSummonResult>());
        EXPECT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), 100000);

        Opened<UIPopupSummonResult>()->OnClickEsc();
        Open<UIPopupSummonResultIlluChar>(outcome);
        while (!Opened<UIPopupSummonResult>()) {
            Frames(pause);
            Tap(summon);
        }
        Frames(pause);
        Tap(summon); // one too many
        Frames(2);
        EXPECT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), 100000);
    }
}

TEST_F(SummonResultTest, AutoEndsWhenTheWorldIsSilent)
{
    SignInAsGuest();
    Player().Profile().SetGoods(GoodsType::CRYSTAL, 5000);
    Open<UIPopupSummon>();
    const auto& screen = ShowTen();
    Frames(2);
    DocumentDatabase(folder / "world.db", MakeGameWorld()).Write([&](DocumentTransaction&) {
        screen.Find<Button>("btnAuto").OnClick();
        PlayOn(5);
        EXPECT_TRUE(screen.Find("btnAuto/Check").IsActiveSelf());
        PlayOn(65);
        EXPECT_FALSE(screen.Find("btnAuto/Check").IsActiveSelf());
        EXPECT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), 5000);
    });
}

} // namespace
} // namespace lantern
