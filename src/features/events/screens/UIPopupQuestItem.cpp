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

// Whether the quest can progress while this screen is open.
bool CountsWhileShown(const QuestRow& row)
{
    return row.GetProgressType() == QuestProgressKind::MONSTER_KILL ||
           row.GetProgressType() == QuestProgressKind::GAME_PLAY_TIME;
}

} // namespace

void UIPopupQuestItem::OnCreate()
{
    m_rewards = {&Find("Reward1").GetOrAddComponent<UIGoodsItem>(), &Find("Reward2").GetOrAddComponent<UIGoodsItem>()};
    m_barText = &Find<Text>("Bar/Text");
    m_gauge = &Find<Image>("Bar/ImgGauge");
    Bind("btnReceive", &UIPopupQuestItem::OnClickReceive);
}

void UIPopupQuestItem::Reset(QuestProgress& quest)
{
    m_quest = &quest;
    const bool bReached = quest.GetProgress() >= quest.GetRow().GetProgress();
    const bool bReceived = bReached && quest.IsReceived();
    const RowStyle& style = bReceived ? Received : bReached ? Complete : InProgress;
    GetObject().GetOrAddComponent<Image>().SetSprite(GetSprite(style.background));
    Text& name = Find<Text>("TextName");
    name.SetText(GetText(quest.GetId()));
    name.SetColour(style.name);
    m_gauge->SetColour(style.gauge);
    SetShown("textProgress", !bReached);
    SetShown("btnReceive", bReached && !bReceived);
    SetShown("Complete", bReceived);
    ShowRewards();
    ShowProgress();
}

void UIPopupQuestItem::ShowRewards()
{
    const RewardList& rewards = m_quest->GetRow().GetRewards();
    for (size_t i = 0; i < m_rewards.size(); ++i) {
        UIGoodsItem& item = *m_rewards[i];
        item.GetObject().SetActive(i < rewards.size());
        if (i >= rewards.size())
            continue;
        item.Reset(rewards[i]);
        item.SetShown("Dimmed", m_quest->IsReceived());
        item.SetShown("Receive", m_quest->IsReceived());
    }
    m_rewards[0]->GetObject().SetX(rewards.size() > 1 ? FirstRewardX : SingleRewardX);
}

void UIPopupQuestItem::ShowProgress()
{
    m_shownProgress = m_quest->GetProgress();
    const int goal = std::max(m_quest->GetRow().GetProgress(), 1);
    m_barText->SetText(fmt::format("{}/{}", m_shownProgress, goal));
    m_gauge->SetFill(static_cast<float>(m_shownProgress) / static_cast<float>(goal));
}

void UIPopupQuestItem::OnUpdate()
{
    if (!m_quest || m_quest->IsReceived() || m_quest->GetProgress() == m_shownProgress ||
        !CountsWhileShown(m_quest->GetRow()))
        return;
    const bool bWasReached = m_shownProgress >= m_quest->GetRow().GetProgress();
    if (m_quest->IsComplete() && !bWasReached)
        GetObject().GetComponentInParent<UIPopupBase>()->Refresh(); // also the dots and the button to claim all
    else
        ShowProgress();
}

Task<> UIPopupQuestItem::OnClickReceive()
{
    RewardList rewards;
    Player().Quests().Receive(*m_quest, rewards);
    co_await ClaimAsync(std::move(rewards), RewardAddType::USER_QUEST);
    GetObject().GetComponentInParent<UIPopupBase>()->Refresh();
}

} // namespace lantern
