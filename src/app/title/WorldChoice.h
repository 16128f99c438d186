// Switches between the player's own world on this device and a shared one on a server. The choice is kept for the next
// start.
#pragma once

#include "engine/async/Task.h"

#include <string>

namespace lantern::WorldChoice {

// For games with options that would be unfair to other players: servers of other machines can't be chosen then.
// False if the command line names one.
bool StayOnThisMachine();
// At startup, unless the command line names a world.
void RestoreLastWorld();

bool HasShared();          // a shared world is known
std::string GetName();     // of the current world
std::string GetQuestion(); // whether to change to the other world
void Switch();             // restarts the game in the other world

// Returns a message if the world isn't available, else an empty text. Remembers a shared world that is.
Task<std::string> CheckWorldAvailable();

} // namespace lantern::WorldChoice
