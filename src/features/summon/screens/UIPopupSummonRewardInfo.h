// Rewards of the summon levels.
#pragma once

#include "core/FeatureTypes.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupSummonRewardInfo : public UIPopupBase
{
public:
    void Reset(SummonType type) const;
};

} // namespace lantern
