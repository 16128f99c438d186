#include "features/events/screens/UIPopupPost.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/events/PostBox.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ClaimFlow.h"

namespace lantern {

LANTERN_SCREEN(UIPopupPost);

void UIPopupPostItem::Reset(const PostMailEntry& mail) const
{
    // Only the daily mails of monthly products have a place for the days that are left.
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

void UIPopupPost::Refresh()
{
    const std::vector<PostMailEntry>& mails = Player().PostBox().GetMails();
    std::vector<size_t> waiting;
    for (size_t i = 0; i < mails.size(); ++i)
        if (!mails[i].IsReceived())
            waiting.push_back(i);
    m_mails.Fill(waiting, [&](UIPopupPostItem& row, size_t number) {
        row.Reset(mails[number]);
        row.Find("btnReceive").GetOrAddComponent<Button>().SetOnClick([this, number] { ReceiveAsync(number); });
    });
    SetShown("Empty", waiting.empty());
    SetShown("TextEmpty", waiting.empty());
    SetShown("btnAll/Noti", !waiting.empty());
    SetShown("btnAllDimmed", waiting.empty());
}

Task<> UIPopupPost::ReceiveAsync(size_t number)
{
    PostBox& box = Player().PostBox();
    if (number >= box.GetMails().size())
        co_return;
    RewardList rewards;
    box.GetMails()[number].Receive(rewards);
    box.RemoveReceivedMonthlyMails();
    co_await ClaimAsync(std::move(rewards), RewardAddType::USER_POST);
    Refresh();
}

Task<> UIPopupPost::OnClickReceiveAll()
{
    co_await ClaimAsync(Player().PostBox().ReceiveAll(), RewardAddType::USER_POST);
    Refresh();
}

} // namespace lantern
