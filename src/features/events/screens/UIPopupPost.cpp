/*
 * Lists the unclaimed mails and claims them singly or together. Rows refer to mails by their index
 * in the whole mailbox, not in the visible list, so every claim ends with Refresh to give the rows
 * new indices.
 */
#include "features/events/screens/UIPopupPost.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/events/PostBox.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ClaimFlow.h"

namespace lantern {

LANTERN_SCREEN(UIPopupPost);

void UIPopupPostItem::Reset(const PostMailEntry& mail) const
{
    // Only the texts of monthly products use the remaining days.
    SetText("TextName", GameUtil::Format(GetText(mail.GetTextId()), mail.GetDayValue()));
    SetText("TextLimit", GameUtil::Format(GetText(TextId::UntilDate), GameUtil::FormatLocalTime(mail.GetTimeKey())));
    Find("Reward").GetOrAddComponent<UIGoodsItem>().Reset(mail.GetReward());
}

void UIPopupPost::OnCreate()
{
    m_mails.Create(*this, "Scroll View/Viewport/Content/UIPopupPostItem",
                   {.pitch = 200, .margin = 10, .scrollTime = 0});
    Bind("btnAll", &UIPopupPost::OnClickReceiveAll);
}

void UIPopupPost::Show(ListScroll scroll)
{
    const std::vector<PostMailEntry>& mails = Player().PostBox().GetMails();
    // If mails 0 and 2 are received out of four, this holds 1 and 3, and the first row claims mail
    // 1.
    std::vector<size_t> waiting;
    for (size_t i = 0; i < mails.size(); ++i)
        if (!mails[i].IsReceived())
            waiting.push_back(i);
    const auto fill = [&](UIPopupPostItem& row, size_t index) {
        row.Reset(mails[index]);
        row.Find("btnReceive").GetOrAddComponent<Button>().SetOnClick([this, index] { ReceiveAsync(index); });
    };
    m_mails.Fill(waiting, fill, scroll);
    SetShown("Empty", waiting.empty());
    SetShown("TextEmpty", waiting.empty());
    SetShown("btnAll/Noti", !waiting.empty());
    SetShown("btnAllDimmed", waiting.empty());
}

Task<> UIPopupPost::ReceiveAsync(size_t index)
{
    PostBox& box = Player().PostBox();
    // A row may still hold an index from before the mailbox shrank.
    if (index >= box.GetMails().size())
        co_return;
    RewardList rewards;
    box.GetMails()[index].Receive(rewards);
    // Has to follow Receive: removing mails can shift the others, and the index would then point
    // elsewhere. The rewards are already in their own list by now.
    box.RemoveReceivedMonthlyMails();
    co_await ClaimAsync(std::move(rewards), RewardAddType::USER_POST);
    Refresh();
}

Task<> UIPopupPost::OnClickReceiveAll()
{
    // The mailbox itself collects the rewards, so no row indices are involved.
    co_await ClaimAsync(Player().PostBox().ReceiveAll(), RewardAddType::USER_POST);
    Refresh();
}

} // namespace lantern
