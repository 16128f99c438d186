// Marks for the rounds of a match: won, lost, and the one that runs.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIPopupArenaRound : public View
{
public:
    void Reset(bool bShowCurrent);
};

} // namespace lantern
