// Lists for the guild's master: requests to join, members to remove, and the choice of the next master.
//
// They close when the player is no longer the master.
#pragma once

#include "core/ScreenTypes.h"
#include "engine/async/Task.h"
#include "tables/GameText.h"
#include "ui/shared/ListScreen.h"

#include <span>
#include <string>

namespace lantern {

class GuildDocuments;
class GuildMember;

// A button on each row, its question, and the operation that follows "yes".
struct GuildMemberAction
{
    const char* button;
    TextId question;
    Task<bool> (GuildDocuments::*run)(std::string memberKey);
    bool bNeedsFreeSlot = false; // refused while the guild is full
};

class GuildMemberPicker : public ListScreen
{
public:
    void OnCreate() override;

protected:
    GuildMemberPicker(bool (*isListed)(const GuildMember&), std::span<const GuildMemberAction> actions)
        : m_isListed(isListed),
          m_actions(actions)
    {
    }

private:
    void Show(ListScroll scroll) override;
    void ShowRow(const View& row, const GuildMember& member);
    void Confirm(const GuildMemberAction& action, const std::string& memberKey, const std::string& name);
    Task<> RunAsync(const GuildMemberAction& action, std::string memberKey);

    bool (*const m_isListed)(const GuildMember&);
    const std::span<const GuildMemberAction> m_actions;
    RowList<View> m_rows;
};

class UIPopupGuildApprovalWaiting : public GuildMemberPicker
{
public:
    UIPopupGuildApprovalWaiting();
};

class UIPopupGuildMemberKickOut : public GuildMemberPicker
{
public:
    UIPopupGuildMemberKickOut();
};

class UIPopupGuildMasterDelegate : public GuildMemberPicker
{
public:
    UIPopupGuildMasterDelegate();
};

} // namespace lantern
