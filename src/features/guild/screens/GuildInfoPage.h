// The guild's description and members. The master manages the guild here.
#pragma once

#include "engine/async/Task.h"
#include "features/guild/screens/UIPopupGuildMemberItem.h"
#include "ui/shared/TabbedScreen.h"

#include <string>

namespace lantern {

class GuildInfo;
class InputField;

class GuildInfoPage : public ScreenPage
{
public:
    void OnCreate() override;
    void Refresh(ListScroll scroll) override;

private:
    void ShowGuild(const GuildInfo& guild) const;
    void ShowControls(bool bMaster) const;
    void ShowMembers(const GuildInfo& guild, ListScroll scroll);

    // Defined in the .cpp file, so it can only be instantiated there.
    template <class Screen>
    Task<> OpenPickerAsync();
    void OnClickMark();
    void OnClickQuit();
    Task<> ChangeJoinTypeAsync();
    Task<> ChangeDescAsync(std::string desc);
    Task<> ChangeMarkAsync(int markIndex);
    // Takes the guild by value, because the coroutine needs its own copy while it waits.
    Task<> SaveAsync(GuildInfo changed);
    Task<> QuitAsync();

    // Not owned. It is null until OnCreate, and ShowGuild and ShowControls use it without a check.
    InputField* m_desc = nullptr;
    RowList<UIPopupGuildMemberItem> m_members;
};

} // namespace lantern
