/*
 * Fills in the rewards of one ranking: a table shared by all rankings, multiplied by the ranking's
 * factor.
 */
#include "features/arena/screens/UIPopupRankingRewardInfo.h"

#include "core/constants/Social.h"
#include "features/arena/RankingService.h"
#include "ui/ScreenClasses.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupRankingRewardInfo);

void UIPopupRankingRewardInfo::Reset(BattleType ranking) const
{
    // Needs a ranking that FindRanking knows.
    const int factor = RankingService::FindRanking(ranking)->rewardFactor;
    int row = 0;
    // Items count from 1; a table entry of 100 with factor 2 would read x200.
    for (const int crystals : GameConstants::RankingRewardTable)
        SetText(fmt::format("Scroll View/Viewport/Content/RewardItem ({})/Item/Text", ++row),
                fmt::format("x{}", crystals * factor));
}

} // namespace lantern
