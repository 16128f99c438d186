/*
 * Shows the guild ranking of this week or the last, with the player's own guild in a panel.
 * Selecting a tab calls ShowWeekAsync, which draws what the ranking service already holds,
 * requests a list if that is empty or too old, and draws again. Refresh either redraws or selects
 * the tab again to repeat a request. The lists and load times live in the service and outlast the
 * page, while m_bLoading and m_requestedAt describe the page's latest request.
 */
#include "features/guild/screens/GuildRankingPage.h"

#include "cloud/CloudStoreService.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "engine/ui/RecyclingList.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/screens/GuildDisplay.h"
#include "features/guild/screens/UIPopupGuildJoinInfo.h"
#include "features/guild/screens/UIPopupGuildRankingReward.h"
#include "player/ServerConfig.h"
#include "tables/GameText.h"
#include "ui/shared/TextPopup.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIManager.h"

#include <algorithm>

namespace lantern {

namespace {

using enum GuildRankingType;

// A list aged 600 seconds is still used, one aged 601 is requested again. Last week's list has no
// such limit and is requested only while it is empty.
constexpr std::int64_t CacheSeconds = 600; // of this week's list
constexpr int Medals = 3;                  // all other ranks share a badge

Task<> OpenInfoAsync(std::string name)
{
    const auto guild = co_await Cloud().Guild().ReadAsync(std::move(name));
    // If no guild could be read, the tap has no visible effect.
    if (guild)
        Open<UIPopupGuildJoinInfo>(*guild, false);
}

std::int64_t GetAge(GuildRankingType week)
{
    // Without an earlier request the load time is 0, so the result is the whole server time, far
    // above CacheSeconds.
    return GameUtil::GetServerTimeSeconds() - Player().GuildWar().Ranking().GetLoadTime(week);
}

void ShowEntry(const View& row, const GuildRankingEntry& entry)
{
    // Rank 2 gets Ranking_2 and no number. Rank 7 gets Ranking_4 with its number, and rank 0 gets
    // the same badge with a dash.
    const bool bMedal = entry.rank > 0 && entry.rank <= Medals;
    row.Find<Image>("RankIcon").SetSprite(GetSprite(fmt::format("Ranking_{}", bMedal ? entry.rank : Medals + 1)));
    row.SetShown("TextRank", !bMedal);
    row.SetText("TextRank", entry.rank > 0 ? std::to_string(entry.rank) : "-");
    row.Find<Image>("GuildMark").SetSprite(GetGuildMark(entry.markIndex));
    row.SetText("TextLevel", fmt::format("Lv.{}", entry.level));
    row.SetText("TextName", entry.guildName);
    row.SetShown("Own", entry.guildName == Player().Guild().GetGuildName());
    row.SetText("TextValue", GameUtil::FormatThousands(entry.rating));
    row.SetOnClick([name = entry.guildName] { OpenInfoAsync(name).Forget(); });
}

} // namespace

void GuildRankingPage::OnCreate()
{
    // The week tabs are sought from the enclosing popup, so the page must lie inside a
    // UIPopupBase.
    const View& screen = *GetObject().GetComponentInParent<UIPopupBase>();
    m_weeks.Create(screen, ToInt(MAX), {.page = "", .button = "TabSub/Tab{}"},
                   [this](int week) { ShowWeekAsync(static_cast<GuildRankingType>(week)).Forget(); });
    m_list = &Find<RecyclingList>("RankPanel/Scroll View");
    m_list->SetOnUpdateItem([this](SceneObject& row, int index) {
        // Fetched for each row, because the selected week and the list itself can change while the
        // rows exist.
        const auto& list = Player().GuildWar().Ranking().GetList(static_cast<GuildRankingType>(m_weeks.GetSelected()));
        // The list may have become shorter since the item count was set.
        if (index < static_cast<int>(list.size()))
            ShowEntry(row.GetOrAddComponent<View>(), list[static_cast<size_t>(index)]);
    });
    Find<Button>("MyRanking/btn").SetOnClick([] { Open<UIPopupGuildRankingReward>(); });
    Find<Button>("MyRanking/BtnDesc").SetOnClick([] { Open<UIPopupGuildRankingRewardInfo>(); });
}

void GuildRankingPage::Refresh(ListScroll scroll)
{
    m_weeks.SetNoti(ToInt(LAST_WEEK), Player().Guild().HasGuildRankingReward());
    SetText("MyRanking/Info/TextRank", GameUtil::GetWeeklyResetTimeText());
    const auto week = static_cast<GuildRankingType>(m_weeks.GetSelected());
    // Opening the page starts at this week, whichever tab was selected before. Other refreshes
    // keep the tab.
    if (scroll == ListScroll::ToStart)
        m_weeks.Select(ToInt(THIS_WEEK));
    else if ((m_bLoading || Player().GuildWar().Ranking().GetList(week).empty()) &&
             Cloud().Requests().MayRequestAgain(m_requestedAt))
        m_weeks.Select(ToInt(week)); // the last request failed, or a new week has begun
    else
        ShowWeek(week, scroll);
}

Task<> GuildRankingPage::ShowWeekAsync(GuildRankingType week)
{
    GuildRankingService& ranking = Player().GuildWar().Ranking();
    const bool bOld = week == THIS_WEEK && GetAge(week) > CacheSeconds;
    // An old list stays visible while its replacement loads, since the first ShowWeek draws
    // whatever is there.
    m_bLoading = bOld || ranking.GetList(week).empty();
    ShowWeek(week, ListScroll::ToStart);
    if (!m_bLoading)
        co_return;
    // Noted before the first wait. If loading the guild then fails, m_bLoading stays true, and
    // Refresh uses both values to decide on another attempt.
    m_requestedAt = GameUtil::GetServerTimeSeconds();
    // For the reward: the ratings may have been loaded before the end of that week.
    if (week == LAST_WEEK && !co_await Cloud().Guild().LoadAsync())
        co_return RefreshScreen();
    co_await Cloud().Guild().LoadRankingAsync(week);
    ranking.SetLoadTime(week, GameUtil::GetServerTimeSeconds());
    m_bLoading = false;
    // The player may have changed tabs during the wait. The result then stays in the service and
    // is drawn when its tab is selected.
    if (m_weeks.GetSelected() == ToInt(week))
        ShowWeek(week, ListScroll::ToStart);
}

void GuildRankingPage::ShowWeek(GuildRankingType week, ListScroll scroll) const
{
    GuildRankingService& ranking = Player().GuildWar().Ranking();
    // Rewards belong to the finished week, and the buttons wait until loading is done because the
    // reward depends on fresh ratings.
    const bool bReward =
        week == LAST_WEEK && !m_bLoading && !Player().ServerConfig().IsClosed(ServerConfigKind::GuildRankingReward);
    SetShown("MyRanking/Info", week == THIS_WEEK);
    SetShown("MyRanking/btn", bReward);
    SetShown("MyRanking/btn/Noti", Player().Guild().HasGuildRankingReward());
    SetShown("MyRanking/BtnDesc", bReward);
    SetShown("MyRanking/Item", !ranking.GetList(week).empty());
    // Filled even while the panel is hidden for lack of a list.
    ShowEntry(Find("MyRanking/Item").GetOrAddComponent<View>(), ranking.GetMine(week));
    SetShown("TextDataLoading", ranking.GetList(week).empty());
    // The count is set before scrolling, so the list already has its new length when it returns to
    // the first row.
    m_list->SetItemCount(static_cast<int>(ranking.GetList(week).size()));
    if (scroll == ListScroll::ToStart)
        m_list->ScrollToItem(0);
}

} // namespace lantern
