// From the screens of the dungeons into a battle.
#pragma once

#include "core/BattleTypes.h"
#include "engine/async/Task.h"

namespace lantern {

// All screens close, and the battle begins. The frame in which it is made ready passes behind the network overlay.
Task<> EnterBattleAsync(BattleType type);

} // namespace lantern
