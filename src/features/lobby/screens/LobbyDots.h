// Notification badges of the lobby: red dots on buttons behind which the player can claim or do something. They depend
// on the player's records only.
#pragma once

namespace lantern {

class View;

void ShowLobbyDots(const View& lobby);

} // namespace lantern
