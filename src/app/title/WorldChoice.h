// Which world the game plays in: the player's own on this device, or a shared one. The last choice is kept for the next
// start.
#pragma once

#include "engine/async/Task.h"

#include <string>

namespace lantern::WorldChoice {

// At the start of the game, unless the command line names a world.
void RestoreLastWorld();

bool HasShared();           // there is something to choose
std::string GetName();      // of the current world
std::string GetOtherName(); // of the world that `Change` leads to
void Change();              // switches to the other world's title

// Why the world can't be played in now, for the player; empty when it can. A shared one that answers is remembered.
Task<std::string> CheckWorldAvailable();

} // namespace lantern::WorldChoice
