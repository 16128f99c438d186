#include "features/guild/screens/UIPopupGuildJoinInfo.h"

#include "cloud/CloudStoreService.h"
#include "core/TextId.h"
#include "engine/ui/InputField.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/screens/GuildDisplay.h"
#include "features/guild/screens/UIPopupGuild.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <ranges>

namespace lantern {

LANTERN_SCREEN(UIPopupGuildJoinInfo);

namespace {

void ShowRow(const View& row, const GuildMember& member)
{
    ShowMember(row, member);
    row.SetShown("IconMaster", member.GetMemberGradeType() == GuildGrade::MASTER);
    ShowLastSeen(row, member);
}

} // namespace

void UIPopupGuildJoinInfo::OnCreate()
{
    m_rows.Create(*this, "Info/Scroll View/Viewport/Content/Item", {.pitch = 180, .margin = 10});
    Find<InputField>("Info/TopInfo/InputField").SetReadOnly(true);
    Bind("Info/btnJoin", &UIPopupGuildJoinInfo::OnClickJoin);
}

void UIPopupGuildJoinInfo::Reset(const GuildInfo& guild, bool bJoin)
{
    m_guild = guild;
    m_bJoin = bJoin;
    Show(ListScroll::ToStart);
}

bool UIPopupGuildJoinInfo::IsOwn() const
{
    return m_guild.GetGuildName() == Player().Guild().GetGuildName();
}

void UIPopupGuildJoinInfo::Show(ListScroll scroll)
{
    Find<Image>("Info/TopInfo/Mark/Icon").SetSprite(GetGuildMark(m_guild.GetMarkIndex()));
    SetText("Info/TopInfo/TextName", GetGuildTitle(m_guild));
    Find<InputField>("Info/TopInfo/InputField").SetText(m_guild.GetGuildDesc());
    SetText("Info/MidInfo/TextDesc", GetJoinTypeText(m_guild.GetJoinType()));
    SetText("Info/MidInfo/TextMemberList", FormatMemberCount(m_guild));
    SetShown("Info/btnJoin", m_bJoin);
    SetText("Info/btnJoin/Text", GetText(IsOwn() ? TextId::ButtonWithdrawRequest : TextId::ButtonJoinGuild));
    m_rows.Fill(m_guild.GetMembers() | std::views::filter(&GuildMember::IsJoined), ShowRow, scroll);
}

Task<> UIPopupGuildJoinInfo::OnClickJoin()
{
    const GuildMembership& membership = Player().Guild();
    if (membership.HasLeftToday())
        co_return ShowMessage(TextId::LeftGuildToday);
    if (IsOwn())
        co_return co_await WithdrawAsync();
    if (!membership.GetGuildName().empty())
        co_return ShowMessage(TextId::RequestPending);
    const bool bFree = m_guild.GetJoinType() == GuildJoinType::FREE;
    UIManager::Instance().ShowPopupYesNo(GetText(bFree ? TextId::AskJoinGuild : TextId::AskRequestJoin),
                                         [this] { JoinAsync().Forget(); });
}

Task<> UIPopupGuildJoinInfo::WithdrawAsync()
{
    const bool bDone = co_await Cloud().Guild().QuitAsync();
    if (bDone)
        ShowMessage(TextId::RequestWithdrawn);
    OnClickEsc();
    if (Player().Guild().IsInGuild()) // the request was accepted meanwhile
        co_await OpenGuildAsync();
}

Task<> UIPopupGuildJoinInfo::JoinAsync()
{
    using enum GuildDocuments::JoinResult;
    const auto result = co_await Cloud().Guild().JoinAsync(m_guild.GetGuildName());
    if (result == Full)
        co_return ShowMessage(TextId::GuildFull);
    if (result == Gone)
        ShowMessage(TextId::GuildNotFound);
    OnClickEsc();
    if (result == Joined)
        OpenGuild(true);
    else if (result != Waiting)
        co_await OpenGuildAsync();
}

} // namespace lantern
