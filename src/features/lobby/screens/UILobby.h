// The lobby: the road on which the party fights by itself, and everything around it that one presses.
#pragma once

#include "player/PlayerHost.h"
#include "ui/MainScreen.h"

namespace lantern {

class UILobby : public MainScreen
{
public:
    void OnCreate() override;
    void Reset() override;
    void Refresh(LobbyPart part); // something that it shows of the player has changed
    void RefreshDots();           // something may have become ready to claim
};

} // namespace lantern
