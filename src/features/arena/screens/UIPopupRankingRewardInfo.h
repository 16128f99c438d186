// What each place of a ranking brings every day.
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
