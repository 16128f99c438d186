/*
 * Hosts the guild's tabs and decides whether the player sees their own guild or the screen for
 * joining one. OpenGuildAsync asks the server about membership and passes the answer to OpenGuild,
 * which closes the wrong popup before opening the right one. Once open, the popup checks for the
 * player's own member entry on Reset and on Refresh, and closes itself if there is none.
 */
#include "features/guild/screens/UIPopupGuild.h"

#include "cloud/CloudStoreService.h"
#include "core/GameNumber.h"
#include "core/LogUtil.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/guild/screens/GuildDungeonPage.h"
#include "features/guild/screens/GuildInfoPage.h"
#include "features/guild/screens/GuildRankingPage.h"
#include "features/shop/screens/ShopPage.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <array>

namespace lantern {

LANTERN_SCREEN(UIPopupGuild);

namespace {

// The values are indices into Pages, so both must keep the same order.
enum Page
{
    Info,
    Dungeons,
    Shop,
    Ranking
};

// Each row pairs a page's factory with the test for its tab's notification. The tests capture
// nothing, which lets the table be constexpr.
constexpr std::array Pages = {
    PageRow{.make = MakePage<GuildInfoPage>,
            .hasNotification = [] { return Player().Guild().CanAttend() || Player().Guild().HasPendingApprovals(); }},
    PageRow{.make = MakePage<GuildDungeonPage>,
            .hasNotification = [] { return Player().Guild().HasGuildDungeonTickets(); }},
    PageRow{.make = MakePage<ShopPage, ShopType::GUILD_COIN>,
            .hasNotification = [] { return Player().Guild().HasGuildShopNoti(); }},
    PageRow{.make = MakePage<GuildRankingPage>,
            .hasNotification = [] { return Player().Guild().HasGuildRankingReward(); }},
};

} // namespace

void UIPopupGuild::OnCreate()
{
    CreatePages({.page = "Tab{}", .button = "Tab/Tab{}"}, Pages);
}

void UIPopupGuild::Reset()
{
    // Without a member entry no page is opened. Refresh takes the same branch and closes the
    // popup.
    if (Player().GuildWar().GetMyGuildMember())
        OpenPage(Info);
    else
        Refresh();
}

void UIPopupGuild::Refresh()
{
    if (Player().GuildWar().GetMyGuildMember())
        return TabbedScreen::Refresh();
    LogUtil::Log("길드 정보가 없음");
    OnClickEsc();
}

void UIPopupGuild::ShowFrame(int page)
{
    // The sub-tabs, for choosing the week, belong to the leaderboard alone.
    SetShown("TabSub", page == Ranking);
    SetText("Goods/Text", GameUtil::FormatThousands(Player().Profile().GetGoods(GoodsType::GUILD_COIN)));
}

void OpenGuild(bool bMember)
{
    UIManager& ui = UIManager::Instance();
    // The two popups exclude each other. After joining or leaving, the one that no longer applies
    // may still be open.
    if (UIPopupBase* other = ui.GetOpenPopup(bMember ? PopupId::UIPopupGuildJoin : PopupId::UIPopupGuild))
        other->OnClickEsc();
    ui.OpenScreen(bMember ? PopupId::UIPopupGuild : PopupId::UIPopupGuildJoin);
}

Task<> OpenGuildAsync()
{
    OpenGuild(co_await Cloud().Guild().VisitAsync());
}

} // namespace lantern
