/*
 * Joins four pages under one tab bar: the daily dungeon, the tap hunt, the dodge run and the coin
 * shop. Selecting a tab refreshes the page behind it. Refresh updates that page alone, but the
 * lock, the notices and the coin count for the whole bar.
 */
#include "features/dungeons/screens/DailyPage.h"

#include "core/constants/UnlockStages.h"
#include "core/GameNumber.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/dungeons/screens/DailyBattlePage.h"
#include "features/dungeons/screens/RewardTrackPage.h"
#include "features/shop/screens/ShopPage.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "ui/shared/StageUnlock.h"

namespace lantern {

namespace {

// Tabs count from 0 in code and from 1 in the layout, so this is "Tab3".
constexpr int AvoidTab = 2;

} // namespace

void DailyPage::OnCreate()
{
    // The order must match the tab numbers, because Refresh uses the selected tab as an index. The
    // list is filled before the tabs are set up, as their callback needs it.
    m_pages = {&Find("Tab1").AddComponent<DailyBattlePage>(DailyDungeon),
               &Find("Tab2").AddComponent<RewardTrackPage>(TouchTrack),
               &Find("Tab3").AddComponent<RewardTrackPage>(AvoidTrack),
               &Find("Tab4").AddComponent<ShopPage>(ShopType::DAILY_DUNGEON_COIN)};
    m_tabs.Create(*this, static_cast<int>(m_pages.size()), {.page = "Tab{}", .button = "TabSub/Tab{}"},
                  [this](int) { Refresh(ListScroll::ToStart); });
    // Set before the first selection, so that it applies from the start.
    m_tabs.SetSelectCondition(
        [](int tab) { return tab != AvoidTab || RequireStage(GameConstants::TreasureCharUnlockStage); });
    m_tabs.Select(0);
}

void DailyPage::Refresh(ListScroll scroll)
{
    const PlayerProfile& profile = Player().Profile();
    m_pages.at(static_cast<size_t>(m_tabs.GetSelected()))->Refresh(scroll);
    // Uses the same stage as the select condition above. If the two differed, a tab could look
    // open and still refuse to be selected.
    m_tabs.SetLocked(AvoidTab, !IsStageReached(GameConstants::TreasureCharUnlockStage));
    m_tabs.SetNoti(0, profile.HasDailyDungeonTicketNotice());
    m_tabs.SetNoti(1, Player().TouchDungeon().HasNotice());
    m_tabs.SetNoti(AvoidTab, Player().AvoidDungeon().HasNotice());
    m_tabs.SetNoti(3, profile.HasDailyDungeonCoinNotice());
    SetText("Goods/Text", GameUtil::FormatThousands(profile.GetGoods(GoodsType::DAILY_DUNGEON_COIN)));
}

} // namespace lantern
