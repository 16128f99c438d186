/*
 * Draws one quest row with its progress, state and up to two rewards, and claims it on a click.
 * Reset picks one of three styles, fills the row and calls ShowRewards; it also stores the quest,
 * which the click handler needs later. After a claim the surrounding popup is refreshed, and that
 * draws the row again.
 */
#include "features/events/screens/UIPopupQuestItem.h"

#include "features/events/QuestProgressBook.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/QuestRows.h"
#include "tables/TableManager.h"
#include "ui/shared/ClaimFlow.h"
#include "ui/SpriteAtlasCache.h"
#include "ui/UIPopupBase.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr float SingleRewardX = 130;
constexpr float FirstRewardX = 48;

struct RowStyle
{
    std::string_view background;
    Colour name;
    Colour gauge;
};
constexpr RowStyle InProgress{"row", {1, 0.953f, 0.839f, 1}, {1, 0.812f, 0.420f, 1}};
constexpr RowStyle Complete{"row", {1, 0.953f, 0.839f, 1}, {0.435f, 0.863f, 0.478f, 1}};
constexpr RowStyle Received{"row_done", {0.812f, 0.792f, 0.941f, 1}, {0.486f, 0.455f, 0.769f, 1}};

} // namespace

void UIPopupQuestItem::OnCreate()
{
    m_rewards = {&Find("Reward1").GetOrAddComponent<UIGoodsItem>(), &Find("Reward2").GetOrAddComponent<UIGoodsItem>()};
    Bind("btnReceive", &UIPopupQuestItem::OnClickReceive);
}

void UIPopupQuestItem::Reset(QuestProgress& quest)
{
    // Only a pointer is kept, so the quest must outlive its use in this row.
    m_quest = &quest;
    const bool bReached = quest.GetProgress() >= quest.GetRow().GetProgress();
    const bool bReceived = bReached && quest.IsReceived();
    // Received is tested before reached, since a received quest is reached as well and would
    // otherwise look claimable.
    const RowStyle& style = bReceived ? Received : bReached ? Complete : InProgress;
    GetObject().GetOrAddComponent<Image>().SetSprite(GetSprite(style.background));
    Text& name = Find<Text>("TextName");
    name.SetText(GetText(quest.GetId()));
    name.SetColour(style.name);
    // At least 1, so that a goal of 0 doesn't cause a division by zero in the gauge.
    const int goal = std::max(quest.GetRow().GetProgress(), 1);
    SetText("Bar/Text", fmt::format("{}/{}", quest.GetProgress(), goal));
    auto& gauge = Find<Image>("Bar/ImgGauge");
    gauge.SetColour(style.gauge);
    // Progress 3 of 12 fills 0.25; the casts avoid an integer division, which would give 0.
    gauge.SetFill(static_cast<float>(quest.GetProgress()) / static_cast<float>(goal));
    SetShown("textProgress", !bReached);
    SetShown("btnReceive", bReached && !bReceived);
    SetShown("Complete", bReceived);
    ShowRewards();
}

void UIPopupQuestItem::ShowRewards()
{
    const RewardList& rewards = m_quest->GetRow().GetRewards();
    for (size_t i = 0; i < m_rewards.size(); ++i) {
        UIGoodsItem& item = *m_rewards[i];
        item.GetObject().SetActive(i < rewards.size());
        // Rows are reused for other quests, so an unused slot is hidden above and then skipped, as
        // it has no reward to read.
        if (i >= rewards.size())
            continue;
        item.Reset(rewards[i]);
        item.SetShown("Dimmed", m_quest->IsReceived());
        item.SetShown("Receive", m_quest->IsReceived());
    }
    // A lone reward sits at 130; with two, the first moves to 48 to make room. Set on each call,
    // as the row may have shown another number before.
    m_rewards[0]->GetObject().SetX(rewards.size() > 1 ? FirstRewardX : SingleRewardX);
}

Task<> UIPopupQuestItem::OnClickReceive()
{
    RewardList rewards;
    Player().Quests().Receive(*m_quest, rewards);
    co_await ClaimAsync(std::move(rewards), RewardAddType::USER_QUEST);
    GetObject().GetComponentInParent<UIPopupBase>()->Refresh();
}

} // namespace lantern
