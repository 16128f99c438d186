#include "features/lobby/screens/UILobbyMenu.h"

#include "battle/BattleModeManager.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/characters/CharacterCollection.h"
#include "features/events/EventStatus.h"
#include "features/events/GuideProgress.h"
#include "features/events/SevenDayState.h"
#include "features/growth/GrowStatData.h"
#include "features/summon/SummonBanners.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "player/ServerConfig.h"
#include "tables/TableManager.h"
#include "ui/shared/RewardAnimations.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

namespace {

using enum PopupId;

constexpr EnumArray<LobbyMenuKind, PopupId> MenuScreens{
    {UIPopupChar, UIPopupGrow, UIPopupDungeon, UIPopupSummon, UIPopupShop}};
constexpr EnumArray<LobbyMenuKind, TextId> MenuNames{
    {TextId::MenuHeroes, TextId::MenuGrowth, TextId::MenuDungeons, TextId::MenuSummon, TextId::MenuShop}};
constexpr EnumArray<LobbySubMenuKind, PopupId> SubMenuScreens{{UIPopupDPS, UIPopupGameEnd, UIPopupOption, UIPopupPost,
                                                               UIPopupAttend, UIPopupRanking, UIPopupPass, UIPopupQuest,
                                                               UIPopupSleep, UIPopupNotice}};

constexpr int MinSummons = 10;
constexpr int MinLevels = 10;
constexpr int CloversText = 97003; // the name of the goods

bool HasEventWithLastDay()
{
    const int today = GameUtil::GetServerDateKey();
    return std::ranges::any_of(EnumMembers<EventType>(), [today](EventType event) {
        const EventRow* row = Tables().GetEvent(event);
        return row && row->GetEndDate() == today;
    });
}

// Whether the player has EXP for several levels of a hero in the party.
bool CanAffordLevels()
{
    const CharacterCollection& heroes = Player().Characters();
    const double exp = Player().Profile().GetGoods(GoodsType::EXP);
    return std::ranges::any_of(heroes.GetCurrentDeck().GetSlots(), [&heroes, exp](int id) {
        const OwnedCharacter* hero = id ? heroes.GetCharacter(id) : nullptr;
        return hero && hero->GetLevel() < hero->GetMaxLevel() && hero->GetQuantity() >= hero->GetLevelUpCardCost() &&
               exp >= MinLevels * hero->GetLevelUpExpCost();
    });
}

// The screen where the party can be upgraded most at once.
LobbyMenuKind FindUpgradeMenu()
{
    const PlayerData& player = Player();
    if (player.Characters().CanTranscendAny() || CanAffordLevels())
        return LobbyMenuKind::CHAR;
    if (player.Profile().GetGoods(GoodsType::CRYSTAL) >= MinSummons * SummonCollection::CrystalsPerSummon)
        return LobbyMenuKind::SUMMON;
    const bool bCanGrow = std::ranges::any_of(GetGrowStatRows(), [&player](const GrowStatRow& row) {
        return row.tab == GrowTabType::ENCHANT && player.GrowStats().CanLevelUp(row.stat);
    });
    return bCanGrow ? LobbyMenuKind::GROW : LobbyMenuKind::DUNGEON;
}

} // namespace

void UILobbyMenu::OnCreate()
{
    for (const LobbyMenuKind menu : EnumMembers<LobbyMenuKind>())
        Bind(fmt::format("Default/UILobbyMenuButton{}", ToInt(menu) + 1), &UILobbyMenu::OnClickMenu, menu);
    for (const LobbySubMenuKind menu : EnumMembers<LobbySubMenuKind>())
        Bind(fmt::format("Sub/Grid/{}", EnumName(menu)), &UILobbyMenu::OnClickSubMenu, menu);
    Bind("Menu", &UILobbyMenu::ShowSubMenu);
    Bind("Sub/BgEsc", &UILobbyMenu::HideSubMenu);
    Bind("AutoStopped", &UILobbyMenu::OnClickAutoStoppedNote);
}

void UILobbyMenu::Reset()
{
    RemoveExpiredBanners(Player());
    HideSubMenu();
    HideAutoStoppedNote();
    Refresh();
}

void UILobbyMenu::Refresh()
{
    const ServerConfig& config = Player().ServerConfig();
    SetShown("Gift/Event", !config.IsClosed(ServerConfigKind::Event));
    SetText("Gift/Event/Text", GetText(HasEventWithLastDay() ? TextId::LastDay : TextId::Events));
    SetText("Gift/Clover/Text", GetText(CloversText));
    SetShown("Gift/SevenDay", !config.IsClosed(ServerConfigKind::SevenDay) && Player().SevenDay().IsOpen());
}

void UILobbyMenu::ShowUpgradeHint(bool bAutoStopped)
{
    const LobbyMenuKind menu = FindUpgradeMenu();
    HopForAttention(Find(fmt::format("Default/UILobbyMenuButton{}", ToInt(menu) + 1)));
    if (!bAutoStopped)
        return;
    SetShown("AutoStopped", true);
    SetText("AutoStopped/Text", GameUtil::Format(GetText(TextId::AutoBossStopped), GetText(MenuNames[menu])));
}

void UILobbyMenu::OnClickAutoStoppedNote()
{
    HideAutoStoppedNote();
    Open(FindUpgradeMenu());
}

PopupId UILobbyMenu::GetScreen(LobbyMenuKind menu)
{
    return MenuScreens[menu];
}

void UILobbyMenu::Open(LobbyMenuKind menu)
{
    if (menu == LobbyMenuKind::DUNGEON) {
        if (Player().Guide().IsAtFirstStep())
            return ShowMessage(TextId::FollowGuideFirst);
        if (BattleModeManager::Get().IsInDungeon())
            return ShowMessage(TextId::BattleInProgress);
    }
    UIManager::Instance().OpenScreen(GetScreen(menu));
}

void UILobbyMenu::OnClickMenu(LobbyMenuKind menu)
{
    HideSubMenu();
    Open(menu);
}

// Most screens open over the menu, and lead back to it.
void UILobbyMenu::OnClickSubMenu(LobbySubMenuKind menu)
{
    if (menu == LobbySubMenuKind::DPS || menu == LobbySubMenuKind::SLEEP)
        HideSubMenu();
    UIManager::Instance().OpenScreen(SubMenuScreens[menu]);
}

void UILobbyMenu::ShowSubMenu()
{
    SetShown("Sub", true);
}

bool UILobbyMenu::HideSubMenu()
{
    SceneObject& menu = Find("Sub");
    const bool bOpen = menu.IsActiveSelf();
    menu.SetActive(false);
    return bOpen;
}

} // namespace lantern
