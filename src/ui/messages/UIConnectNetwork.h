// Notice that the game is connecting, shown while the device is offline, the world can't be reached, or saves are
// stalled.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIConnectNetwork : public View
{
public:
    void Reset();
};

} // namespace lantern
