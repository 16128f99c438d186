// Features open with the best stage that the player has reached; GameConstants names the stages.
//
//     if (!CheckStage(GameConstants::PetUnlockStage))
//         return; // a message has said from which stage on
#pragma once

#include "core/constants/UnlockStages.h"

#include <cstdint>

namespace lantern {

bool IsStageReached(std::int64_t stage);
bool CheckStage(std::int64_t stage);

} // namespace lantern
