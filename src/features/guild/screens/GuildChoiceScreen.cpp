/*
 * Shows the guild members that pass a filter and runs an operation on the one whose button is
 * tapped. The popups differ only in the filter and the table of choices they hand to the base
 * constructor. A tap goes from ShowRow to Ask, which checks for room and asks yes or no, and from
 * there to ActAsync, which runs the operation and redraws. The tables have static storage, so
 * callbacks and coroutines may hold references to their entries.
 */
#include "features/guild/screens/GuildChoiceScreen.h"

#include "cloud/CloudStoreService.h"
#include "core/GameNumber.h"
#include "core/LogUtil.h"
#include "core/TextId.h"
#include "features/guild/GuildWarService.h"
#include "features/guild/screens/GuildLooks.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <array>
#include <ranges>

namespace lantern {

LANTERN_SCREEN(UIPopupGuildApprovalWaiting);
LANTERN_SCREEN(UIPopupGuildMemberKickOut);
LANTERN_SCREEN(UIPopupGuildMasterDelegate);

namespace {

// Only accepting sets the last field, so a full guild can still refuse requests.
constexpr std::array Approval = {
    GuildChoice{"BtnCancel", TextId::AskRefuseRequest, &GuildDocuments::RemoveMemberAsync},
    GuildChoice{"BtnApproval", TextId::AskAcceptRequest, &GuildDocuments::AcceptAsync, true},
};
constexpr std::array KickOut = {
    GuildChoice{"BtnDelegate", TextId::AskRemoveMember, &GuildDocuments::RemoveMemberAsync}};
constexpr std::array Delegation = {
    GuildChoice{"BtnDelegate", TextId::AskHandOverGuild, &GuildDocuments::DelegateAsync}};

bool IsWaiting(const GuildMember& member)
{
    return member.GetJoinState() == GuildJoinState::APPROVAL_WAITING;
}

bool IsSubject(const GuildMember& member)
{
    // A master can't be removed or be handed the guild again, and someone whose request still
    // waits isn't joined yet.
    return member.IsJoined() && member.GetMemberGradeType() != GuildGrade::MASTER;
}

} // namespace

UIPopupGuildApprovalWaiting::UIPopupGuildApprovalWaiting() : GuildChoiceScreen(IsWaiting, Approval) {}

UIPopupGuildMemberKickOut::UIPopupGuildMemberKickOut() : GuildChoiceScreen(IsSubject, KickOut) {}

UIPopupGuildMasterDelegate::UIPopupGuildMasterDelegate() : GuildChoiceScreen(IsSubject, Delegation) {}

void GuildChoiceScreen::OnCreate()
{
    m_rows.Create(*this, "Scroll View/Viewport/Content/Item", {.pitch = 180, .margin = 10});
}

void GuildChoiceScreen::Show(ListScroll scroll)
{
    // Looked up on each redraw, because the grade may have changed while the popup was open.
    const GuildMember* player = Player().GuildWar().GetMyGuildMember();
    if (!player || player->GetMemberGradeType() != GuildGrade::MASTER) {
        LogUtil::Log("길드장이 아닌데 접근함");
        return OnClickEsc();
    }
    m_rows.Fill(
        Player().GuildWar().GetGuild().GetMembers() | std::views::filter(m_isListed),
        [this](const View& row, const GuildMember& member) { ShowRow(row, member); }, scroll);
    for (const char* path : {"Empty", "TextNotList"})
        SetShown(path, m_rows.GetCount() == 0);
}

void GuildChoiceScreen::ShowRow(const View& row, const GuildMember& member)
{
    ShowMember(row, member);
    if (row.GetObject().Find("TextConnectTime")) // who only asks has no past here
        ShowLastSeen(row, member);
    // Key and name are copied into the callback, since the member list may be replaced before the
    // tap. The choice is held by reference.
    for (const GuildChoice& choice : m_choices)
        row.Find<Button>(choice.button)
            .SetOnClick(
                [this, &choice, key = member.GetMemberKey(), name = member.GetNickName()] { Ask(choice, key, name); });
}

void GuildChoiceScreen::Ask(const GuildChoice& choice, const std::string& memberKey, const std::string& name)
{
    const GuildInfo& guild = Player().GuildWar().GetGuild();
    // Counted at the tap, not when the row was drawn. With 30 of 30 places taken, accepting ends
    // here with a message and no question.
    if (choice.bNeedsPlace && guild.CountJoinedMembers() >= guild.GetMaxMembers())
        return ShowMessage(TextId::YourGuildFull);
    UIManager::Instance().ShowPopupYesNo(GameUtil::Format(GetText(choice.question), name),
                                         [this, &choice, memberKey] { ActAsync(choice, memberKey).Forget(); });
}

// Whoever has gone meanwhile is missing from the list afterwards, and nothing else happens.
Task<> GuildChoiceScreen::ActAsync(const GuildChoice& choice, std::string memberKey)
{
    co_await (Cloud().Guild().*choice.act)(std::move(memberKey));
    // The guild screen shows the same members, so it is redrawn as well.
    UIManager::Instance().RefreshScreen(PopupId::UIPopupGuild);
    // The popup may have been closed during the wait.
    if (IsOpen())
        Refresh();
}

} // namespace lantern
