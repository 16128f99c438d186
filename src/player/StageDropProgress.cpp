/*
 * Compares the best stage with the target and sizes the reward by how round the target is.
 */
#include "player/StageDropProgress.h"

#include "player/PlayerData.h"
#include "player/PlayerProfile.h"

namespace lantern {

bool StageDropProgress::IsRewardReady() const
{
    return Player().Profile().GetStageBest() >= GetTarget();
}

int StageDropProgress::GetDropAmount() const
{
    // Thousands go first, as they are also multiples of 500: target 2000 gives 6000, 1500 gives
    // 3000, 1600 gives 1000.
    if (GetTarget() % 1000 == 0)
        return 6000;
    return GetTarget() % 500 == 0 ? 3000 : 1000;
}

} // namespace lantern
