/*
 * Lists the guild members that match a predicate and gives the master buttons that act on them.
 * The subclasses supply only the predicate and a table of actions. Show fills the rows, a button
 * calls Confirm, and a yes starts RunAsync, which awaits the chosen GuildDocuments method and
 * redraws the list. Show and Confirm each read the guild anew, because it can change between
 * drawing and tapping.
 */
#include "features/guild/screens/GuildMemberPicker.h"

#include "cloud/CloudStoreService.h"
#include "core/GameNumber.h"
#include "core/LogUtil.h"
#include "core/TextId.h"
#include "features/guild/GuildWarService.h"
#include "features/guild/screens/GuildDisplay.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <array>
#include <ranges>

namespace lantern {

LANTERN_SCREEN(UIPopupGuildApprovalWaiting);
LANTERN_SCREEN(UIPopupGuildMemberKickOut);
LANTERN_SCREEN(UIPopupGuildMasterDelegate);

namespace {

// Refusing a request uses the same operation as removing a member. Accepting is the one action
// here that needs a free slot.
constexpr std::array Approval = {
    GuildMemberAction{"BtnCancel", TextId::AskRefuseRequest, &GuildDocuments::RemoveMemberAsync},
    GuildMemberAction{"BtnApproval", TextId::AskAcceptRequest, &GuildDocuments::AcceptAsync, true},
};
// The button is called BtnDelegate in this popup too, although its action removes the member.
constexpr std::array KickOut = {
    GuildMemberAction{"BtnDelegate", TextId::AskRemoveMember, &GuildDocuments::RemoveMemberAsync}};
constexpr std::array Delegation = {
    GuildMemberAction{"BtnDelegate", TextId::AskHandOverGuild, &GuildDocuments::DelegateAsync}};

bool IsWaiting(const GuildMember& member)
{
    return member.GetJoinState() == GuildJoinState::APPROVAL_WAITING;
}

bool IsSubject(const GuildMember& member)
{
    // Leaves out waiting requests and the master, who therefore can't remove themselves or pick
    // themselves as successor.
    return member.IsJoined() && member.GetMemberGradeType() != GuildGrade::MASTER;
}

} // namespace

UIPopupGuildApprovalWaiting::UIPopupGuildApprovalWaiting() : GuildMemberPicker(IsWaiting, Approval) {}

UIPopupGuildMemberKickOut::UIPopupGuildMemberKickOut() : GuildMemberPicker(IsSubject, KickOut) {}

UIPopupGuildMasterDelegate::UIPopupGuildMasterDelegate() : GuildMemberPicker(IsSubject, Delegation) {}

void GuildMemberPicker::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/Item", {.pitch = 180, .margin = 10});
}

void GuildMemberPicker::Show(ListScroll scroll)
{
    // This runs on each redraw, so a player who has lost the grade or the guild leaves the popup
    // at the next refresh.
    const GuildMember* player = Player().GuildWar().GetMyGuildMember();
    if (!player || player->GetMemberGradeType() != GuildGrade::MASTER) {
        LogUtil::Log("길드장이 아닌데 접근함");
        return OnClickEsc();
    }
    m_rows.Fill(
        Player().GuildWar().GetGuild().GetMembers() | std::views::filter(m_isListed),
        [this](const View& row, const GuildMember& member) { ShowRow(row, member); }, scroll);
    // Both notices appear only when the filter let nobody through.
    for (const char* path : {"Empty", "TextNotList"})
        SetShown(path, m_rows.GetCount() == 0);
}

void GuildMemberPicker::ShowRow(const View& row, const GuildMember& member)
{
    ShowMember(row, member);
    if (row.GetObject().Find("TextConnectTime")) // missing for players who only ask to join
        ShowLastSeen(row, member);
    // The action is captured by reference into a static table, while key and name are copies that
    // outlast a change of the member list.
    for (const GuildMemberAction& action : m_actions)
        row.Find<Button>(action.button)
            .SetOnClick([this, &action, key = member.GetMemberKey(), name = member.GetNickName()] {
                Confirm(action, key, name);
            });
}

void GuildMemberPicker::Confirm(const GuildMemberAction& action, const std::string& memberKey, const std::string& name)
{
    const GuildInfo& guild = Player().GuildWar().GetGuild();
    // With 9 joined members and a maximum of 9 the action stops here; with 8 the question follows.
    // Waiting requests aren't counted as joined.
    if (action.bNeedsFreeSlot && guild.CountJoinedMembers() >= guild.GetMaxMembers())
        return ShowMessage(TextId::YourGuildFull);
    // The key is copied again, since the answer comes after this call has returned.
    UIManager::Instance().ShowPopupYesNo(GameUtil::Format(GetText(action.question), name),
                                         [this, &action, memberKey] { RunAsync(action, memberKey).Forget(); });
}

// If the member has left meanwhile, only the list changes.
Task<> GuildMemberPicker::RunAsync(const GuildMemberAction& action, std::string memberKey)
{
    // The returned bool isn't used: the list is redrawn in either case.
    co_await (Cloud().Guild().*action.run)(std::move(memberKey));
    // The player may have closed the popup during the wait.
    if (IsOpen())
        Refresh();
}

} // namespace lantern
