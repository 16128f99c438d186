// Screens that stay open while something changes.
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

} // namespace
} // namespace lantern
