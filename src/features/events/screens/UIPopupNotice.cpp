/*
 * Lists the notices that are in their time window and lets the player claim the reward of each.
 * Show collects and sorts them, and each row keeps a reference to its entry for the click. A claim
 * goes through ReceiveAsync and ends with a refresh of the screen, which sorts the list anew.
 * GetSortKey decides both the order and whether a reward counts as claimable.
 */
#include "features/events/screens/UIPopupNotice.h"

#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/GameOptions.h"
#include "core/TextId.h"
#include "player/PlayerData.h"
#include "player/shared/StableSort.h"
#include "tables/GameText.h"
#include "tables/QuestRows.h"
#include "ui/ExternalLinks.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ClaimFlow.h"
#include "ui/shared/StageUnlock.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupNotice);

namespace {

// Sort key: claimable ones first, received ones last.
int GetSortKey(const TimedRewardEntry& notice)
{
    // Received is tested first, so a claimed notice gets 2 even if its stage is reached; an
    // unclaimed one below its stage gets 1.
    return notice.IsReceived() ? 2 : IsStageReached(notice.GetRow().GetStage()) ? 0 : 1;
}

std::string FormatLastDay(int date)
{
    // A date of 0 or less means no last day, and the text stays empty.
    return date > 0 ? GameUtil::Format(GetText(TextId::UntilDate), GameUtil::FormatDate(date)) : "";
}

} // namespace

void UIPopupNoticeItem::Reset(TimedRewardEntry& notice)
{
    const NoticeRow& row = notice.GetRow();
    SetText("Text", GetText(notice.GetId()));
    SetText("TextStage", row.GetStage() > 0
                             ? GameUtil::Format(GetText(TextId::FromStage), GameUtil::FormatThousands(row.GetStage()))
                             : "");
    SetText("TextDate", FormatLastDay(row.GetDate()));

    // The row needs at least one reward entry even if it gives nothing; an entry with a count of 0
    // hides the gift.
    const RewardEntry& reward = row.GetRewards().front();
    UIGoodsItem& gift = Find("Reward").GetOrAddComponent<UIGoodsItem>();
    gift.GetObject().SetActive(reward.GetMaxCount() > 0);
    gift.Reset(reward);
    const bool bReceivable = GetSortKey(notice) == 0;
    gift.SetShown("Noti", bReceivable);
    gift.SetShown("Dimmed", !bReceivable);
    gift.SetShown("Receive", notice.IsReceived());
    // Holds a reference to the entry, which must outlive the click handler.
    gift.SetOnClick([this, &notice] { ReceiveAsync(notice); });
}

Task<> UIPopupNoticeItem::ReceiveAsync(TimedRewardEntry& notice)
{
    // The click stays active on dimmed gifts, so both refusals are handled here: already received,
    // then stage not reached.
    if (notice.IsReceived())
        co_return ShowMessage(TextId::AlreadyReceived);
    if (!RequireStage(notice.GetRow().GetStage()))
        co_return;
    RewardList rewards;
    notice.Receive(rewards);
    co_await ClaimAsync(std::move(rewards), RewardAddType::USER_NOTICE);
    // Goes through the manager by screen id, since a row has no direct link to its popup.
    UIManager::Instance().RefreshScreen(PopupId::UIPopupNotice);
}

void UIPopupNotice::OnCreate()
{
    m_notices.Create(*this, "Scroll View/Viewport/Content/UIPopupNoticeItem", {.pitch = 800, .margin = 10});
    for (const char* button : {"BtnNaver", "BtnDiscord"}) // which of them is shown depends on the language
        Find(button).GetOrAddComponent<Button>().SetOnClick(&OpenCommunity);
}

void UIPopupNotice::Show(ListScroll scroll)
{
    // Pointers to the player's own entries, not copies, so that a claim changes the real state.
    std::vector<TimedRewardEntry*> notices;
    for (TimedRewardEntry& notice : Player().TimedRewards().GetEntries())
        if (TimedRewardList::IsInWindow(notice.GetRow()))
            notices.push_back(&notice);
    StableSort(notices, [](const TimedRewardEntry* one, const TimedRewardEntry* other) {
        return GetSortKey(*one) < GetSortKey(*other);
    });
    m_notices.Fill(notices, [](UIPopupNoticeItem& row, TimedRewardEntry* notice) { row.Reset(*notice); }, scroll);

    const bool bKorean = GameOptions::Instance().GetLanguage() == LanguageType::KOR;
    // At most one button is visible, and neither without a community.
    SetShown("BtnNaver", HasCommunity() && bKorean);
    SetShown("BtnDiscord", HasCommunity() && !bKorean);
}

} // namespace lantern
