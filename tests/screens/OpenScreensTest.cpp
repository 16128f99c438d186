// Screens that stay open while something changes.
#include "cloud/Collections.h"
#include "cloud/WorldStore.h"
#include "core/constants/Social.h"
#include "engine/device/Clock.h"
#include "engine/documents/DocumentDatabase.h"
#include "features/arena/screens/UIPopupRanking.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/dungeons/screens/UIPopupDungeonView.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/screens/UIPopupQuest.h"
#include "features/shop/screens/UIPopupPass.h"
#include "features/summon/screens/UIPopupClover.h"
#include "GameFixture.h"

#include <functional>

namespace lantern {
namespace {

class OpenScreensTest : public GameFixture
{
protected:
    void SetUp() override
    {
        GameFixture::SetUp();
        SignInAsGuest();
        RunFor(1);
        UIManager::Instance().CloseScreens();
    }

    // `cover` is shown while the button can't be used.
    void ExpectEnabledBy(const std::function<void()>& change, const View& screen, std::string_view cover)
    {
        EXPECT_TRUE(screen.Find(cover).IsActiveSelf()) << screen.GetObject().GetName();
        change();
        RunFor(0.1);
        EXPECT_FALSE(screen.Find(cover).IsActiveSelf()) << screen.GetObject().GetName();
    }
};

TEST_F(OpenScreensTest, ButtonsAreEnabledOncePossible)
{
    PlayerData& player = Player();
    for (QuestProgress* quest : player.Quests().GetQuests(QuestType::DAY))
        quest->SetReceived(quest->IsComplete());
    ExpectEnabledBy([&] { player.Quests().AddQuestProgress(QuestProgressKind::MONSTER_KILL, 1'000'000); },
                    *Open<UIPopupQuest>(), "btnAllDimmed");
    ExpectEnabledBy([&] { player.Profile().SetLevel(20); }, *Open<UIPopupPass>(), "btnAllDimmed");
    ExpectEnabledBy([&] { player.Profile().AddGoods(GoodsType::CLOVER_DROP, 1000); }, *Open<UIPopupClover>(),
                    "SummonRoot/Bottom/btn50/Dimmed");
    DungeonProgress& dungeon = player.Dungeons().GetDungeonRecord(BattleType::GOLD_DUNGEON);
    dungeon.SetTickets(0);
    ExpectEnabledBy([&] { dungeon.SetTickets(1); }, *Open<UIPopupDungeonView>(BattleType::GOLD_DUNGEON),
                    "btnEnter/Dimmed");
}

TEST_F(OpenScreensTest, RankingPaysForTheCurrentRank)
{
    Player().Profile().SetStage(20000);
    const auto& screen = *Open<UIPopupRanking>();
    RunFor(1);
    DocumentDatabase(folder / "world.db", MakeWorldWithoutBots()).Write([](DocumentTransaction& documents) {
        const Document first{{"AAUID", Player().Profile().GetUserId()}, {"Rank", 1}};
        documents.Merge({OfServer(Collections::Ranking, ServerType::GLO2), "Stage"}, {{"0", first}});
    });
    Clock::Get().SetUtcNow(Clock::Get().GetUtcNow() + std::chrono::hours(8));
    const double crystals = Player().Profile().GetGoods(GoodsType::CRYSTAL);
    screen.Find<Button>("MyRanking/btnReward").OnClick();
    RunFor(1);
    EXPECT_EQ(Player().Profile().GetGoods(GoodsType::CRYSTAL), crystals + GameConstants::RankingRewardTable.front());
}

} // namespace
} // namespace lantern
