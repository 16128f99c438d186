// Features open with the best stage that the player has reached; GameConstants names the stages.
//
//     if (!RequireStage(GameConstants::PetUnlockStage))
//         return; // a message has said from which stage on
#pragma once

#include "core/constants/UnlockStages.h"

#include <cstdint>

namespace lantern {

bool IsStageReached(std::int64_t stage);
bool RequireStage(std::int64_t stage);

} // namespace lantern
