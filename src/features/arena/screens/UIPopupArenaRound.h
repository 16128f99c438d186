// Round indicators of a match: won, lost and current rounds.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIPopupArenaRound : public View
{
public:
    void Reset(bool bShowCurrent);
};

} // namespace lantern
