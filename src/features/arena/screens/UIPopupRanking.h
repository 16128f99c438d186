// Leaderboards, and the crystals that the player gets for a rank every day.
#pragma once

#include "core/BattleTypes.h"
#include "engine/async/Task.h"
#include "ui/shared/TabBar.h"
#include "ui/UIPopupBase.h"

#include <cstdint>
#include <map>

namespace lantern {

class RecyclingList;
class UIPopupRankingItem;

class UIPopupRanking : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();
    void Refresh() override;

private:
    BattleType GetRanking() const; // that is shown
    Task<> LoadAsync();            // unless it was loaded in the last ten minutes
    Task<> OnClickReward();
    void OnClickRewardInfo();

    TabBar m_tabs;
    RecyclingList* m_rows = nullptr;
    UIPopupRankingItem* m_mine = nullptr;
    std::map<BattleType, std::int64_t> m_loadTimes; // seconds of the server's clock
    std::int64_t m_requestedAt = 0;                 // of the last request, on the same clock
};

} // namespace lantern
