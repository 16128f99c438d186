// Says when the device has lost its connection, or the store doesn't answer, and takes it back when that is over.
#pragma once

#include "engine/scene/MonoSingleton.h"

namespace lantern {

class ConnectNetworkManager : public MonoSingletonT<ConnectNetworkManager>
{
public:
    void ReStart(); // connected, until the device says something else
    void OnUpdate() override;

private:
    bool m_bConnected = true;
};

} // namespace lantern
