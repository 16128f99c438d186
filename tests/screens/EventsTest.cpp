// Games of chance: what they take and give, also for players who tap twice.
#include "core/constants/Chance.h"
#include "core/GameOptions.h"
#include "core/Random.h"
#include "engine/device/Clock.h"
#include "features/events/EventStatus.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/screens/UIPopupDice.h"
#include "features/events/screens/UIPopupEvent.h"
#include "features/events/screens/UIPopupRoulette.h"
#include "features/shop/EventPassProgress.h"
#include "features/shop/screens/UIPopupBuyCount.h"
#include "features/shop/ShopPurchaseState.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "tables/SummonRows.h"
#include "tables/TableManager.h"

#include <map>

namespace lantern {
namespace {

class EventsTest : public GameFixture
{
protected:
    // Taps the button that plays, and once more while it plays. The screen can't be left until it is over.
    template <class Screen>
    void Play()
    {
        auto* screen = Open<Screen>();
        auto& button = screen->template Find<Button>("Tab1/btnPlay");
        button.OnClick();
        RunFor(0.3);
        screen->Refresh(); // a day begins, something arrives
        button.OnClick();
        EXPECT_TRUE(screen->KeyDownEsc());
        EXPECT_TRUE(screen->IsOpen());
        RunFor(5);
        EXPECT_FALSE(screen->IsPlaying());
    }

    static double Get(GoodsType goods) { return Player().Profile().GetGoods(goods); }
    static void Set(GoodsType goods, double count) { Player().Profile().AddGoods(goods, count - Get(goods)); }
};

TEST_F(EventsTest, ADieMovesTheTokenAndALapPaysAPoint)
{
    SignInAsGuest();
    EventStatus& events = Player().Events();
    events.SetDiceIndex(GameConstants::DiceBoardCellCount - 1);
    Set(GoodsType::DICE, 2);
    std::map<GoodsType, double> before;
    for (const GoodsType goods : EnumMembers<GoodsType>())
        before[goods] = Get(goods);
    Random::Get().Seed(1); // not to the cell that pays a ticket
    Play<UIPopupDice>();

    const int face = events.GetDiceIndex(); // the first cell is left out
    EXPECT_GE(face, 1);
    EXPECT_LE(face, 6);
    EXPECT_EQ(events.GetDiceFinishCount(), 1);
    EXPECT_EQ(Get(GoodsType::DICE), 1);
    EXPECT_EQ(Get(GoodsType::DICE_POINT), 1);
    const RewardEntry& reward = events.GetDiceBoardCell().GetRewards().front();
    EXPECT_EQ(Get(reward.GetGoodsType()), before[reward.GetGoodsType()] + static_cast<double>(reward.GetMaxCount()));
}

TEST_F(EventsTest, OpenEventListShowsNewNotification)
{
    for (const ShopProductRow& product : Tables().GetShopProducts(ShopType::REPEAT_EVENT))
        Player().ShopPurchases().SetBuyCount(product.GetId(), product.GetLimitCount());
    Player().Quests().ResetQuests(QuestType::REPEAT_EVENT);
    Player().PassProgress().ReceiveAll(PassType::REPEAT_EVENT);
    const SceneObject& list = Open<UIPopupEvent>()->Find("Scroll View/Viewport/Content");
    const SceneObject* dot = list.GetChildren()[1]->Find("Noti"); // after the hidden template
    EXPECT_FALSE(dot->IsActive());
    Player().Quests().AddQuestProgress(QuestProgressKind::MONSTER_KILL, 1000);
    RunFor(1.1);
    EXPECT_TRUE(dot->IsActive());
}

TEST_F(EventsTest, ReopenedDiceScreenDoesntSpendASecondDie)
{
    SignInAsGuest();
    Set(GoodsType::DICE, 2);
    Open<UIPopupDice>()->Find<Button>("Tab1/btnPlay").OnClick();
    RunFor(0.3);
    UIManager::Instance().CloseScreens();
    Open<UIPopupDice>()->Find<Button>("Tab1/btnPlay").OnClick();
    RunFor(5);
    EXPECT_EQ(Get(GoodsType::DICE), 1);
}

TEST_F(EventsTest, EveryTicketTurnsTheRouletteOnce)
{
    SignInAsGuest();
    for (const bool bAll : {false, true}) {
        GameOptions::Instance().SetRoulettePlayAll(bAll);
        const double spent = Player().Profile().GetUsedGoods(GoodsType::ROULETTE);
        Set(GoodsType::ROULETTE, 5);
        Play<UIPopupRoulette>();
        EXPECT_EQ(Get(GoodsType::ROULETTE), bAll ? 0 : 4);
        EXPECT_EQ(Player().Profile().GetUsedGoods(GoodsType::ROULETTE) - spent, bAll ? 5 : 1);
    }
}

TEST_F(EventsTest, NothingIsSoldOnceTheEventHasEnded)
{
    const int end = Tables().GetEvent(EventType::DICE)->GetEndDate();
    const auto lastDay = std::chrono::year(end / 10000) / (end / 100 % 100) / (end % 100);
    Clock::Get().SetUtcNow(std::chrono::sys_days(lastDay) + std::chrono::hours(23));
    SignInAsGuest();
    Open<UIPopupDice>();
    const ShopProductRow& product = Tables().GetShopProducts(ShopType::DICE_POINT).back();
    Open<UIPopupBuyCount>(product, GoodsType::DICE_POINT, 5);
    RunFor(2);
    EXPECT_TRUE(Opened<UIPopupBuyCount>());
    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::hours(1));
    RunFor(2);
    EXPECT_FALSE(Opened<UIPopupBuyCount>());
    EXPECT_FALSE(Opened<UIPopupDice>());
}

} // namespace
} // namespace lantern
