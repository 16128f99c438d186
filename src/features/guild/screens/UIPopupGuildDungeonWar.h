// Map of the guild war: ten members of today's opponent in four lines. Each cleared line adds a bonus to the guild's
// weekly rating.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class GuildWarOpponent;

class UIPopupGuildDungeonWar : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(); // loads the war, and searches for an opponent when there is none yet
    void Refresh() override;

private:
    Task<> LoadAsync();
    void ShowPosition(const GuildWarOpponent& war, int position) const;
    void ShowLine(const GuildWarOpponent& war, int line) const;
    Task<> OnClickItem(int position);

    int m_day = 0;                  // of the war that was loaded last
    std::int64_t m_requestedAt = 0; // seconds of the server's clock
};

} // namespace lantern
