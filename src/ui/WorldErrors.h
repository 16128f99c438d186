// Dialogs for errors of a local world, such as a full disk or a damaged file.
#pragma once

#include <exception>

namespace lantern {

// Shows a dialog if the player can do something about the error; otherwise returns false. If `bPlaying`, the game goes
// on behind it; else it offers to try again or quit. For a damaged world it offers the newest backup, or a new world.
bool ShowWorldError(const std::exception& error, bool bPlaying);

} // namespace lantern
