/*
 * Draws the player's guild and lets its master change it. Refresh reads the guild held by the
 * GuildWar service and redraws the page from it, so the page keeps no copy of its own. A change
 * goes the other way: a copy of the guild is edited, SaveAsync hands it to the cloud service, and
 * the screen is refreshed. The pickers for members and requests open only after a fresh load.
 * OnCreate has to run before Refresh, because it sets m_desc and creates the rows.
 */
#include "features/guild/screens/GuildInfoPage.h"

#include "cloud/CloudStoreService.h"
#include "core/constants/Social.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/ui/InputField.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/guild/screens/GuildDisplay.h"
#include "features/guild/screens/GuildMemberPicker.h"
#include "features/guild/screens/UIPopupGuild.h"
#include "features/guild/screens/UIPopupGuildCreateMark.h"
#include "features/social/ChatData.h"
#include "player/shared/StableSort.h"
#include "ui/shared/TextPopup.h"
#include "ui/UIManager.h"

#include <array>

namespace lantern {

namespace {

// Hidden from everyone but the master. The description field itself isn't listed, as it stays
// visible and only becomes read-only.
constexpr std::array MasterControls = {"TopInfo/Mark/BtnMark",
                                       "TopInfo/InputField/Select",
                                       "MidInfo/btnLeft",
                                       "MidInfo/btnRight",
                                       "btnApproval",
                                       "btnDelegate",
                                       "btnKickOut"};

GuildInfo& GetGuild()
{
    return Player().GuildWar().GetGuild();
}

// The player first, then the master, then the others.
int GetSortOrder(const GuildMember* member)
{
    // Lower numbers come first. This test precedes the one for the grade, so a player who is the
    // master gets 0, not 1.
    if (member->GetMemberKey() == Player().GetUserServerKey())
        return 0;
    return member->GetMemberGradeType() == GuildGrade::MASTER ? 1 : 2;
}

} // namespace

void GuildInfoPage::OnCreate()
{
    m_desc = &Find<InputField>("TopInfo/InputField");
    m_desc->SetLimit(GuildInfo::DescLimit);
    m_desc->SetOnEndEdit([this](const std::string& desc) { ChangeDescAsync(desc).Forget(); });
    m_members.Create(*this, "Scroll View/Viewport/Content/Item", {.pitch = 180, .margin = 10});
    // Both arrows run the same method, because it switches between two join types and direction
    // makes no difference.
    for (const char* arrow : {"MidInfo/btnLeft", "MidInfo/btnRight"})
        Bind(arrow, &GuildInfoPage::ChangeJoinTypeAsync);
    Bind("TopInfo/Mark/BtnMark", &GuildInfoPage::OnClickMark);
    Bind("btnQuit", &GuildInfoPage::OnClickQuit);
    Find<Button>("MidInfo/btnDesc").SetOnClick([] { Open<UIPopupGuildDesc>(); });
    Bind("btnApproval", &GuildInfoPage::OpenPickerAsync<UIPopupGuildApprovalWaiting>);
    Bind("btnDelegate", &GuildInfoPage::OpenPickerAsync<UIPopupGuildMasterDelegate>);
    Bind("btnKickOut", &GuildInfoPage::OpenPickerAsync<UIPopupGuildMemberKickOut>);
}

void GuildInfoPage::Refresh(ListScroll scroll)
{
    // Reorders the guild's own member list. ShowMembers depends on this having happened, as it
    // keeps this order within its groups.
    GetGuild().SortMembersByWeeklyRating();
    ShowGuild(GetGuild());
    ShowControls(Player().GuildWar().IsMaster());
    ShowMembers(GetGuild(), scroll);
}

void GuildInfoPage::ShowGuild(const GuildInfo& guild) const
{
    // The casts avoid integer division: 50 of 200 experience gives 0.25, a quarter of the bar and
    // 25 percent in the text. At the level limit the text is MAX, while the bar still follows this
    // value.
    const double progress = static_cast<double>(guild.GetExp()) / static_cast<double>(guild.GetRequiredExp());
    Find<Image>("TopInfo/Mark/Icon").SetSprite(GetGuildMark(guild.GetMarkIndex()));
    SetText("TopInfo/TextName", GetGuildTitle(guild));
    SetText("TopInfo/EXP/Text", guild.GetLevel() < GameConstants::GuildLevelLimit
                                    ? GameUtil::FormatDecimals(progress * 100, 2) + "%"
                                    : "MAX");
    Find<Image>("TopInfo/EXP/Image").SetFill(static_cast<float>(progress));
    // A refresh can arrive while the master is typing, and setting the text then would overwrite
    // the unfinished input.
    if (!m_desc->HasFocus())
        m_desc->SetText(guild.GetGuildDesc());
    SetText("MidInfo/TextDesc", GetJoinTypeText(guild.GetJoinType()));
    SetText("MidInfo/TextMemberList", FormatMemberCount(guild));
}

void GuildInfoPage::ShowControls(bool bMaster) const
{
    for (const char* path : MasterControls)
        SetShown(path, bMaster);
    m_desc->SetReadOnly(!bMaster);
    // The badge lies under btnApproval, which is hidden for other members, so it needs no test of
    // the grade.
    SetShown("btnApproval/Noti", Player().Guild().HasPendingApprovals());
}

void GuildInfoPage::ShowMembers(const GuildInfo& guild, ListScroll scroll)
{
    // The pointers lead into the guild's own list, which must not change while they are in use.
    std::vector<const GuildMember*> members;
    for (const GuildMember& member : guild.GetMembers())
        if (member.IsJoined())
            members.push_back(&member);
    // The sort has to be stable to keep the order by weekly rating. If A has 90, the player 70 and
    // the master 50, the rows are player, master, A.
    StableSort(members, [](const GuildMember* one, const GuildMember* other) {
        return GetSortOrder(one) < GetSortOrder(other);
    });
    m_members.Fill(members, [](UIPopupGuildMemberItem& row, const GuildMember* member) { row.Reset(*member); }, scroll);
}

// --- what the master changes ---

// Members and requests may have changed since the guild was opened.
template <class Screen>
Task<> GuildInfoPage::OpenPickerAsync()
{
    co_await Cloud().Guild().LoadAsync();
    RefreshScreen();
    // Asked after the load, which may have brought a different grade.
    if (Player().GuildWar().IsMaster())
        Open<Screen>();
}

Task<> GuildInfoPage::SaveAsync(GuildInfo changed)
{
    co_await Cloud().Guild().SaveDataAsync(std::move(changed));
    RefreshScreen(); // the player may no longer be the master
}

Task<> GuildInfoPage::ChangeJoinTypeAsync()
{
    // The edit is made on a copy, so this method leaves the loaded guild untouched and passes the
    // whole changed guild to SaveAsync.
    GuildInfo changed = GetGuild();
    const bool bFree = changed.GetJoinType() == GuildJoinType::FREE;
    changed.SetJoinType(bFree ? GuildJoinType::APPROVAL : GuildJoinType::FREE);
    co_await SaveAsync(std::move(changed));
}

Task<> GuildInfoPage::ChangeDescAsync(std::string desc)
{
    // Masking comes before the comparison, so the text that is compared is the one that would be
    // saved.
    desc = Player().Chat().MaskWords(std::move(desc));
    // Leaving the field without a change ends here and sends nothing.
    if (desc == GetGuild().GetGuildDesc())
        co_return;
    GuildInfo changed = GetGuild();
    changed.SetGuildDesc(std::move(desc));
    co_await SaveAsync(std::move(changed));
}

void GuildInfoPage::OnClickMark()
{
    Open<UIPopupGuildCreateMark>(GetGuild().GetMarkIndex(),
                                 [this](int markIndex) { ChangeMarkAsync(markIndex).Forget(); });
}

Task<> GuildInfoPage::ChangeMarkAsync(int markIndex)
{
    // Choosing the current mark again sends nothing.
    if (markIndex == GetGuild().GetMarkIndex())
        co_return;
    GuildInfo changed = GetGuild();
    changed.SetMarkIndex(markIndex);
    co_await SaveAsync(std::move(changed));
}

// --- leaving ---

void GuildInfoPage::OnClickQuit()
{
    // Only the question depends on the grade. After a yes, master and member take the same path
    // through QuitAsync.
    UIManager::Instance().ShowPopupYesNo(
        GetText(Player().GuildWar().IsMaster() ? TextId::AskDissolveGuild : TextId::AskLeaveGuild),
        [this] { QuitAsync().Forget(); });
}

Task<> GuildInfoPage::QuitAsync()
{
    co_await Cloud().Guild().QuitAsync();
    // No result is checked in between, so this follows whenever the wait above returns.
    co_await OpenGuildAsync();
}

} // namespace lantern
