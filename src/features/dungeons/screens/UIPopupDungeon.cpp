#include "features/dungeons/screens/UIPopupDungeon.h"

#include "core/constants/UnlockStages.h"
#include "core/DungeonTable.h"
#include "core/GameNumber.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/dungeons/screens/AdventurePage.h"
#include "features/dungeons/screens/DailyBattlePage.h"
#include "features/dungeons/screens/DailyPage.h"
#include "features/dungeons/screens/DungeonListPage.h"
#include "features/dungeons/screens/RewardTrackPage.h"
#include "features/dungeons/screens/TowerPage.h"
#include "features/dungeons/screens/TrialsPage.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/shop/screens/ShopPage.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/StageUnlock.h"

#include <algorithm>
#include <array>

namespace lantern {

LANTERN_SCREEN(UIPopupDungeon);

namespace {

using namespace GameConstants;

ScreenPage& MakeTraining(SceneObject& page)
{
    return page.AddComponent<RewardTrackPage>(TrainingTrack);
}

ScreenPage& MakeRaid(SceneObject& page)
{
    return FindChild(page, "Tab2").AddComponent<DailyBattlePage>(BossRaid);
}

constexpr std::array Pages = {
    PageRow{.make = MakePage<DungeonListPage>},
    PageRow{.make = MakePage<AdventurePage>},
    PageRow{.make = MakePage<TowerPage, BattleType::TOWER>},
    PageRow{.make = MakePage<ShopPage, ShopType::GOLDEN_KEY>},
    PageRow{.make = MakePage<DailyPage>,
            .stage = DailyDungeonUnlockStage,
            .hasNotification = [] { return Player().Profile().HasDungeonNotice(); }},
    PageRow{.make = MakeTraining,
            .stage = TrainingUnlockStage,
            .hasNotification = [] { return Player().Training().CanLevelUp(); }},
    PageRow{.make = MakePage<TrialsPage>, .stage = AdvancementUnlockStage},
    PageRow{.make = MakePage<TowerPage, BattleType::TOWER_CHAR>, .stage = TowerCharUnlockStage},
    PageRow{.make = MakeRaid,
            .stage = BossRaidUnlockStage,
            .hasNotification = [] { return Player().BossRaidDice().HasNotice(); }},
};

} // namespace

void UIPopupDungeon::OnCreate()
{
    CreatePages({.page = "Tab{}", .button = "Tab/Scroll View/Viewport/Content/Tab{}"}, Pages);
}

void UIPopupDungeon::Reset()
{
    if (auto* daily = GetObject().GetComponentInChildren<DailyPage>()) // null until it was shown
        daily->SelectFirst();
    Find<ScrollView>("Tab/Scroll View").ScrollTo(0, 0.01f);
    OpenPage(0);
}

void UIPopupDungeon::OnClickEnter()
{
    if (auto* battle = dynamic_cast<DailyBattlePage*>(GetPage()))
        battle->Enter();
}

void UIPopupDungeon::ShowFrame(int /*page*/)
{
    SetText("Goods/Text", GameUtil::FormatThousands(Player().Profile().GetGoods(GoodsType::GOLDEN_KEY)));
}

BattleType UIPopupDungeon::GetNextDungeonBattleType(BattleType kind, int step)
{
    std::vector<BattleType> open;
    std::ranges::copy_if(GetListedDungeons(), std::back_inserter(open),
                         [](BattleType type) { return IsStageReached(FindDungeonInfo(type)->unlockStage); });
    const int count = static_cast<int>(open.size());
    const int index = static_cast<int>(std::ranges::find(open, kind) - open.begin()) + step;
    return open.at(static_cast<size_t>(index < 0 ? count - 1 : index >= count ? 0 : index));
}

} // namespace lantern
