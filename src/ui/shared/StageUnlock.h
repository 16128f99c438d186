// Checks whether a feature is unlocked, which depends on the best stage that the player has reached. GameConstants has
// the stages.
//
//     if (!RequireStage(GameConstants::PetUnlockStage))
//         return; // a message has named the stage
#pragma once

#include "core/constants/UnlockStages.h"

#include <cstdint>

namespace lantern {

bool IsStageReached(std::int64_t stage);
bool RequireStage(std::int64_t stage);

} // namespace lantern
