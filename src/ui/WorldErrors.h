// What a player is told when the world's file fails him: a sentence that he can act on, and a way out.
#pragma once

#include <exception>

namespace lantern {

// False when there is nothing that he could do; then nothing is said. While he plays the game goes on behind the box,
// else the way leads to the title, out of the game, or to the newest copy of a damaged world.
bool ShowWorldError(const std::exception& error, bool bPlaying);

} // namespace lantern
