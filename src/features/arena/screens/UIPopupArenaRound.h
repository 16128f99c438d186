// Round indicators of the global arena and the boss raid: rounds won and lost, and the current one.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIPopupArenaRound : public View
{
public:
    void Reset(bool bShowCurrent);
};

} // namespace lantern
