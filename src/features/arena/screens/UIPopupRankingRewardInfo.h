// The daily reward for each rank of a leaderboard.
#pragma once

#include "core/BattleTypes.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupRankingRewardInfo : public UIPopupBase
{
public:
    void Reset(BattleType ranking) const;
};

} // namespace lantern
