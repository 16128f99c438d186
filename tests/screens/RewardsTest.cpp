// Rewards on the screen, for players who tap twice.
#include "features/characters/CharacterCollection.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/screens/UIPopupPost.h"
#include "features/events/screens/UIPopupReview.h"
#include "features/lobby/screens/UIPopupOfflineReward.h"
#include "GameFixture.h"
#include "player/PlayerProfile.h"
#include "tables/QuestRows.h"

namespace lantern {
namespace {

using RewardsTest = GameFixture;

void TapTwice(const View& screen, std::string_view path)
{
    Button& button = screen.Find<Button>(path);
    button.OnClick();
    button.OnClick();
}

std::int64_t GetMinutesPlayed(QuestType type)
{
    for (const QuestProgress* quest : Player().Quests().GetQuests(type))
        if (quest->GetRow().GetProgressType() == QuestProgressKind::GAME_PLAY_TIME)
            return quest->GetProgress();
    return -1;
}

std::int64_t CountHeroes()
{
    std::int64_t count = 0;
    for (const OwnedCharacter* hero : Player().Characters().GetCharacters())
        count += hero->GetQuantity();
    return count;
}

TEST_F(RewardsTest, DoubleTapClaimsARewardOnce)
{
    SignInAsGuest();
    RunFor(1);

    // What an absence brought. It counts for quests that repeat, not for those of the day.
    TapTwice(*Open<UIPopupOfflineReward>(), "BtnOk");
    EXPECT_EQ(GetMinutesPlayed(QuestType::REPEAT), 24 * 60);
    EXPECT_EQ(GetMinutesPlayed(QuestType::DAY), 0);
    RunFor(1);

    const double crystals = Player().Profile().GetGoods(GoodsType::CRYSTAL);
    TapTwice(*Open<UIPopupPost>(), "btnAll"); // two mails of a thousand
    RunFor(1);
    EXPECT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), crystals + 2000);

    const std::int64_t heroes = CountHeroes();
    TapTwice(*Open<UIPopupReview>(), "BtnOk");
    RunFor(1);
    EXPECT_EQ(CountHeroes(), heroes + 1);
}

// The screen may stay open until Monday, when the roulette's quests begin anew.
TEST_F(RewardsTest, AbsenceCountsForTheWeekInWhichItIsRewarded)
{
    SignInAsGuest();
    RunFor(1);
    const auto& screen = *Open<UIPopupOfflineReward>();
    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::days(7));
    RunFor(2);
    screen.Find<Button>("BtnOk").OnClick();
    RunFor(2);
    EXPECT_GT(GetMinutesPlayed(QuestType::ROULETTE), 0);
}

// Both are due at many starts.
TEST_F(RewardsTest, OfflineRewardIsShownBeforeTheStory)
{
    SignInAsGuest();
    RunFor(1);
    UIManager& ui = UIManager::Instance();
    ui.CloseScreens();
    auto& screen = *Open<UIPopupOfflineReward>();
    Player().Host().OpenScreen(PopupId::UIPopupStory);
    screen.Find<Button>("BtnOk").OnClick();
    RunFor(1);
    EXPECT_EQ(ui.GetPopupCount(), 1);
    ASSERT_TRUE(ui.GetOpenPopup(PopupId::UIPopupBuyComplete));
    ui.GetOpenPopup(PopupId::UIPopupBuyComplete)->OnClickEsc();
    RunFor(1);
    EXPECT_TRUE(ui.GetOpenPopup(PopupId::UIPopupStory));
}

} // namespace
} // namespace lantern
