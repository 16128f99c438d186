#include "ui/shared/StageUnlock.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "ui/UIManager.h"

namespace lantern {

bool IsStageReached(std::int64_t stage)
{
    return Player().Profile().GetStageBest() >= stage;
}

bool RequireStage(std::int64_t stage)
{
    const bool bReached = IsStageReached(stage);
    if (!bReached)
        UIManager::Instance().ShowMessageSystem(GameUtil::Format(GetText(TextId::ReachStageToUnlock), stage));
    return bReached;
}

} // namespace lantern
