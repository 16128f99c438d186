/*
 * Shows one leaderboard per tab and pays out the daily reward. Selecting a tab starts LoadAsync
 * and then calls Refresh, which draws whatever RankingService holds; after a load, Refresh runs
 * again with the new entries. The selected tab alone decides which ranking is shown, and
 * GetRanking turns it into a battle type.
 */
#include "features/arena/screens/UIPopupRanking.h"

#include "cloud/CloudStoreService.h"
#include "core/GameDate.h"
#include "core/GoodsTypes.h"
#include "engine/ui/RecyclingList.h"
#include "features/arena/RankingService.h"
#include "features/arena/screens/UIPopupRankingItem.h"
#include "features/arena/screens/UIPopupRankingRewardInfo.h"
#include "player/PlayerData.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ClaimFlow.h"
#include "ui/shared/LitButton.h"
#include "ui/UIManager.h"

#include <iterator>

namespace lantern {

LANTERN_SCREEN(UIPopupRanking);

namespace {

constexpr std::int64_t CacheSeconds = 600;

RankingService& Rankings()
{
    return Player().Rankings();
}

} // namespace

void UIPopupRanking::OnCreate()
{
    m_rows = &Find<RecyclingList>("RankPanel/Scroll View");
    m_rows->SetOnUpdateItem([this](SceneObject& row, int index) {
        const auto& entries = Rankings().GetRanking(GetRanking());
        if (index < std::ssize(entries)) // the list may have become shorter
            row.GetOrAddComponent<UIPopupRankingItem>().Reset(GetRanking(), entries[static_cast<size_t>(index)]);
    });
    m_mine = &Find("MyRanking/Item").AddComponent<UIPopupRankingItem>();
    m_tabs.Create(*this, static_cast<int>(RankingService::GetInfos().size()), {.button = "Tab/Tab{}"}, [this](int) {
        LoadAsync().Forget();
        Refresh();
        m_rows->ScrollToItem(0);
    });
    Bind("MyRanking/btnReward", &UIPopupRanking::OnClickReward);
    Bind("MyRanking/btnInfo", &UIPopupRanking::OnClickRewardInfo);
}

void UIPopupRanking::Reset()
{
    m_tabs.Select(0);
}

BattleType UIPopupRanking::GetRanking() const
{
    return RankingService::GetInfos()[static_cast<size_t>(m_tabs.GetSelected())].type;
}

void UIPopupRanking::Refresh()
{
    int tab = 0;
    // The tabs follow the order of GetInfos, so a running index is enough. The check is asked to
    // show no message, as it only sets dots.
    for (const RankingInfo& ranking : RankingService::GetInfos())
        m_tabs.SetNoti(tab++, Rankings().CanReceiveReward(ranking.type, false));
    const BattleType type = GetRanking();
    const auto count = static_cast<int>(Rankings().GetRanking(type).size());
    SetText("Title/TextValue", std::string(RankingService::FindRanking(type)->unit));
    const bool bReward = Rankings().CanReceiveReward(type, false);
    SetShown("MyRanking/btnReward/Noti", bReward);
    SetLit(Find("MyRanking/btnReward"), bReward);
    m_mine->Reset(type, Rankings().GetMineForDisplay(type));
    m_rows->SetItemCount(count);
    SetShown("TextDataLoading", count == 0);
    // LoadAsync ends in Refresh, so without this limit a list that stays empty would be requested
    // over and over.
    if (count == 0 && Cloud().Requests().MayRequestAgain(m_requestedAt)) // the last request failed
        LoadAsync().Forget();
}

Task<> UIPopupRanking::LoadAsync()
{
    // Kept across the wait, because the player may change tabs meanwhile: the time is stored for
    // the ranking that was loaded, while Refresh draws the one selected by then.
    const BattleType type = GetRanking();
    const std::int64_t now = GameUtil::GetServerTimeSeconds();
    // A list loaded at 1000 is reused up to 1600 and requested again from 1601. An empty list is
    // never reused.
    if (!Rankings().GetRanking(type).empty() && m_loadTimes[type] >= now - CacheSeconds)
        co_return;
    m_requestedAt = now;
    co_await Rankings().LoadRankingAsync(type);
    m_loadTimes[type] = now;
    Refresh();
}

Task<> UIPopupRanking::OnClickReward()
{
    const BattleType type = GetRanking();
    co_await LoadAsync(); // the reward depends on the current rank
    if (!Rankings().CanReceiveReward(type, true))
        co_return;
    // Set before the claim is awaited, so that a second tap during the claim finds today's date
    // already stored.
    Rankings().SetRewardDate(type, GameUtil::GetServerDateKey());
    co_await ClaimAsync({RewardEntry(GoodsType::CRYSTAL, Rankings().GetRewardAmount(type))},
                        RewardAddType::USER_RANKING);
    Refresh();
}

void UIPopupRanking::OnClickRewardInfo()
{
    Open<UIPopupRankingRewardInfo>(GetRanking());
}

} // namespace lantern
