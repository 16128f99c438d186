#include "features/dungeons/screens/UIPopupDungeon.h"

#include "core/constants/UnlockStages.h"
#include "core/DungeonTable.h"
#include "core/GameNumber.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/dungeons/screens/AdventurePage.h"
#include "features/dungeons/screens/DailyBattlePage.h"
#include "features/dungeons/screens/DailyPage.h"
#include "features/dungeons/screens/DungeonListPage.h"
#include "features/dungeons/screens/DungeonShopPage.h"
#include "features/dungeons/screens/RewardTrackPage.h"
#include "features/dungeons/screens/TowerPage.h"
#include "features/dungeons/screens/TrialsPage.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/StageUnlock.h"

#include <algorithm>
#include <array>

namespace lantern {

LANTERN_SCREEN(UIPopupDungeon);

namespace {

using namespace GameConstants;

struct PageInfo
{
    DungeonPage& (*make)(SceneObject& page);
    int unlockStage = 0;
    bool (*hasNotification)() = nullptr;
};

template <class Page>
DungeonPage& Make(SceneObject& page)
{
    return page.AddComponent<Page>();
}

template <BattleType Type>
DungeonPage& MakeTower(SceneObject& page)
{
    return page.AddComponent<TowerPage>(Type);
}

template <ShopType Category>
DungeonPage& MakeShop(SceneObject& page)
{
    return page.AddComponent<DungeonShopPage>(Category);
}

DungeonPage& MakeTraining(SceneObject& page)
{
    return page.AddComponent<RewardTrackPage>(TrainingTrack);
}

DungeonPage& MakeRaid(SceneObject& page)
{
    return FindChild(page, "Tab2").AddComponent<DailyBattlePage>(BossRaid);
}

constexpr std::array Pages = {
    PageInfo{Make<DungeonListPage>},
    PageInfo{Make<AdventurePage>},
    PageInfo{MakeTower<BattleType::TOWER>},
    PageInfo{MakeShop<ShopType::GOLDEN_KEY>},
    PageInfo{Make<DailyPage>, DailyDungeonUnlockStage, [] { return Player().Profile().HasDungeonNotice(); }},
    PageInfo{MakeTraining, TrainingUnlockStage, [] { return Player().Training().CanLevelUp(); }},
    PageInfo{Make<TrialsPage>, AdvancementUnlockStage},
    PageInfo{MakeTower<BattleType::TOWER_CHAR>, TowerCharUnlockStage},
    PageInfo{MakeRaid, BossRaidUnlockStage, [] { return Player().BossRaidDice().HasNotice(); }},
};

} // namespace

void UIPopupDungeon::OnCreate()
{
    m_pages.resize(Pages.size());
    m_tabs.Create(*this, static_cast<int>(Pages.size()),
                  {.page = "Tab{}", .button = "Tab/Scroll View/Viewport/Content/Tab{}"},
                  [this](int tab) { ShowPage(tab, ListScroll::ToStart); });
    m_tabs.SetSelectCondition([](int tab) { return RequireStage(Pages.at(static_cast<size_t>(tab)).unlockStage); });
}

void UIPopupDungeon::Reset()
{
    for (DungeonPage* page : m_pages)
        if (page)
            page->OnScreenOpened();
    Find<ScrollView>("Tab/Scroll View").ScrollTo(0, 0.01f);
    m_tabs.Select(0);
}

void UIPopupDungeon::Refresh()
{
    ShowPage(m_tabs.GetSelected(), ListScroll::Keep);
}

void UIPopupDungeon::OnClickEnter()
{
    m_pages.at(static_cast<size_t>(m_tabs.GetSelected()))->Enter();
}

void UIPopupDungeon::ShowPage(int tab, ListScroll scroll)
{
    const auto index = static_cast<size_t>(tab);
    if (!m_pages.at(index))
        m_pages[index] = &Pages[index].make(Find(fmt::format("Tab{}", tab + 1)));
    m_pages[index]->Reset(scroll);
    ShowTabs();
    SetText("Goods/Text", GameUtil::FormatThousands(Player().Profile().GetGoods(GoodsType::GOLDEN_KEY)));
    Player().Host().RefreshDots();
}

void UIPopupDungeon::ShowTabs()
{
    for (int tab = 0; tab < m_tabs.GetCount(); ++tab) {
        const PageInfo& page = Pages.at(static_cast<size_t>(tab));
        m_tabs.SetLocked(tab, !IsStageReached(page.unlockStage));
        m_tabs.SetNoti(tab, page.hasNotification && page.hasNotification());
    }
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
