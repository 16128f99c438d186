// Shows a notice while the device is offline, the world can't be reached, or saves are stalled.
#pragma once

#include "engine/scene/MonoSingleton.h"

namespace lantern {

class ConnectNetworkManager : public MonoSingletonT<ConnectNetworkManager>
{
public:
    void ReStart(); // hides the notice until the next check
    void OnUpdate() override;

private:
    bool m_bConnected = true;
};

} // namespace lantern
