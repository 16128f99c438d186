// What reaching each summon level gives.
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
