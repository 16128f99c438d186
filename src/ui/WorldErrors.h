// Messages about failures of the world's file, with what the player can do about them.
#pragma once

#include <exception>

namespace lantern {

// Shows a dialogue if the player can do something about the error; otherwise returns false. `bPlaying`: the game goes
// on behind it, else it offers to try again or quit. For a damaged world it offers the newest backup, or a new world.
bool ShowWorldError(const std::exception& error, bool bPlaying);

} // namespace lantern
