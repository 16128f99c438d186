// Notice that the device has no connection, shown for as long as that lasts.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIConnectNetwork : public View
{
public:
    void Reset();
};

} // namespace lantern
