#include "features/guild/screens/UIPopupGuildMemberItem.h"

#include "cloud/CloudStoreService.h"
#include "core/constants/Social.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/guild/screens/GuildDisplay.h"
#include "player/PlayerProfile.h"
#include "ui/UIManager.h"

namespace lantern {

void UIPopupGuildMemberItem::OnCreate()
{
    Bind("btnAttend", &UIPopupGuildMemberItem::OnClickAttend);
}

void UIPopupGuildMemberItem::Reset(const GuildMember& member)
{
    ShowMember(*this, member);
    ShowLastSeen(*this, member);
    SetShown("IconMaster", member.GetMemberGradeType() == GuildGrade::MASTER);
    SetText("TextRating",
            GameUtil::Format(GetText(TextId::MemberRating), GameUtil::FormatThousands(member.GetRatingThisWeek())));
    SetText("TextAttendTime", member.GetAttendDate() > 0 ? GameUtil::FormatDate(member.GetAttendDate()) : "-");
    const bool bOwn = member.GetMemberKey() == Player().GetUserServerKey();
    const bool bAttend = bOwn && Player().Guild().CanAttend();
    SetShown("Own", bOwn);
    SetShown("btnAttend", bAttend);
    SetShown("TextAttend", !bAttend);
    SetShown("TextAttendTime", !bAttend);
}

Task<> UIPopupGuildMemberItem::OnClickAttend()
{
    constexpr int Reward = GameConstants::GuildAttendReward;
    PlayerData& player = Player();
    if (!player.Guild().CanAttend())
        co_return ShowMessage(TextId::AlreadyCheckedIn);
    const bool bMember = co_await Cloud().Guild().LoadAsync();
    if (bMember && player.Guild().CanAttend()) {
        player.Guild().SetAttendDate(GameUtil::GetServerDateKey());
        player.Profile().AddGoods(GoodsType::GUILD_COIN, Reward);
        player.GuildWar().AddRating(Reward);
        co_await Cloud().Guild().SaveMemberAsync();
        UIManager::Instance().ShowPopupBuyComplete({{GoodsType::GUILD_COIN, Reward}});
    } else if (bMember) { // a second tap, while the first one was being written
        co_await Cloud().Guild().LoadAsync();
    }
    UIManager::Instance().RefreshScreen(PopupId::UIPopupGuild);
}

} // namespace lantern
