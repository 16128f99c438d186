// List of guilds for players without one, with a search by name and a button to create a guild.
#pragma once

#include "engine/async/Task.h"
#include "features/guild/GuildInfo.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

#include <cstdint>
#include <vector>

namespace lantern {

class InputField;

class UIPopupGuildJoin : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(); // loads the list
    void Refresh() override;

private:
    void Show(ListScroll scroll);
    Task<> LoadAsync();
    Task<> OnClickSearch();
    Task<> OnClickRefresh();

    InputField* m_name = nullptr;
    RowList<View> m_rows;
    std::vector<GuildInfo> m_guilds;
    std::int64_t m_requestedAt = 0; // seconds of the server's clock
    double m_nextRefresh = 0;       // real time
};

} // namespace lantern
