// The red dots of the lobby: somewhere something waits for the player. Each is a test of the player's records and of
// nothing else.
#pragma once

namespace lantern {

class View;

void ShowLobbyDots(const View& lobby);

} // namespace lantern
