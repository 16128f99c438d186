// Combinations of the boss raid dice, with their chances and bonuses.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupGrowBossRaidRateInfo : public UIPopupBase
{
public:
    void Reset() const;
};

} // namespace lantern
