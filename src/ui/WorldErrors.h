// Dialogs for errors of the world: a damaged file, a full disk, no right to write, another version, too many new
// players.
#pragma once

#include <exception>

namespace lantern {

// Shows a dialog if the player can do something about the error; otherwise returns false. If `bPlaying`, the game goes
// on behind it; else it offers to try again or quit. A damaged world always ends the session: the dialog offers the
// newest intact backup, or a new world.
bool ShowWorldError(const std::exception& error, bool bPlaying);

} // namespace lantern
