// Puts a player at any stage of any kind of battle.
#pragma once

#include "core/BattleTypes.h"

namespace lantern {

class PlayerData;

void SelectStage(PlayerData& player, BattleType type, int stage);

} // namespace lantern
