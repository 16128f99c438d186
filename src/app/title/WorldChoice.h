// Which world the player is in: his own, on this device, or one that he shares with others. The last shared one is
// remembered, and the next start leads there again.
#pragma once

#include "engine/async/Task.h"

#include <string>

namespace lantern::WorldChoice {

// At the start of the game, unless the command line names a world.
void RestoreLastWorld();

bool HasShared();           // there is something to choose
std::string GetName();      // of the world that one is in
std::string GetOtherName(); // of the one that one could be in
void Change();              // leads to the title of the other one

// Why the world can't be played in now, for the player; empty when it can. A shared one that answers is remembered.
Task<std::string> CheckWorldAvailable();

} // namespace lantern::WorldChoice
