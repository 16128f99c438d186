// The war's map: ten members of today's enemy in four lines. A line that is cleared lights up and counts for the week.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class GuildWarOpponent;

class UIPopupGuildDungeonWar : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(); // reads how the war stands, and finds an enemy when there is none yet
    void Refresh() override;
    void OnClickEsc() override;

private:
    Task<> LoadAsync();
    void ShowPosition(const GuildWarOpponent& war, int position) const;
    void ShowLine(const GuildWarOpponent& war, int line) const;
    Task<> OnClickItem(int position);
};

} // namespace lantern
