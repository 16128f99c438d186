// The hands that the raid's dice can make: how likely each is, and what it gives.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupGrowBossRaidRateInfo : public UIPopupBase
{
public:
    void Reset() const;
};

} // namespace lantern
