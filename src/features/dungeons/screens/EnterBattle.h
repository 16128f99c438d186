// Starts a battle from a dungeon screen.
#pragma once

#include "core/BattleTypes.h"
#include "engine/async/Task.h"

namespace lantern {

// Closes all screens and starts the battle. The network overlay hides the frame in which it is prepared. Matches
// against other players begin only while the world responds.
Task<> EnterBattleAsync(BattleType type);

} // namespace lantern
