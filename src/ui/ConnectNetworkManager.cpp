#include "ui/ConnectNetworkManager.h"

#include "cloud/CloudStoreService.h"
#include "engine/device/Device.h"
#include "player/PlayerData.h"
#include "ui/UIManager.h"

namespace lantern {

void ConnectNetworkManager::ReStart()
{
    m_bConnected = true;
    UIManager::Instance().ShowConnectNetwork(false);
}

void ConnectNetworkManager::OnUpdate()
{
    const bool bConnected = IsInternetReachable() && Cloud().Store().IsReachable() && !Cloud().Saves().IsStalled();
    if (!Player().IsLoaded() || bConnected == m_bConnected)
        return;
    m_bConnected = !m_bConnected;
    UIManager::Instance().ShowConnectNetwork(!m_bConnected);
}

} // namespace lantern
