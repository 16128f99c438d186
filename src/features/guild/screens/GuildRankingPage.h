// Leaderboard of guilds for this week and last week. Last week's reward can be claimed here.
#pragma once

#include "engine/async/Task.h"
#include "features/guild/GuildWarService.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class RecyclingList;

class GuildRankingPage : public ScreenPage
{
public:
    void OnCreate() override;
    void Refresh(ListScroll scroll) override;

private:
    Task<> ShowWeekAsync(GuildRankingType week);
    void ShowWeek(GuildRankingType week, ListScroll scroll) const;

    TabBar m_weeks;
    RecyclingList* m_list = nullptr;
    bool m_bLoading = false;        // also after a failure
    std::int64_t m_requestedAt = 0; // seconds of the server's clock
};

} // namespace lantern
