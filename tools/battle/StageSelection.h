// Selects a player's stage for any battle type.
#pragma once

#include "core/BattleTypes.h"

namespace lantern {

class PlayerData;

void SelectStage(PlayerData& player, BattleType type, int stage);

} // namespace lantern
