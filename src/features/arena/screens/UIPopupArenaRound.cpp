#include "features/arena/screens/UIPopupArenaRound.h"

#include "battle/BattleModeManager.h"
#include "core/constants/Party.h"

#include <fmt/format.h>

namespace lantern {

void UIPopupArenaRound::Reset(bool bShowCurrent)
{
    const BattleModeManager& battle = BattleModeManager::Get();
    const std::vector<bool>& results = battle.GetRoundResults();
    for (int round = 0; round < GameConstants::ArenaDeckCount; ++round) {
        const bool bFought = round < static_cast<int>(results.size());
        const std::string mark = fmt::format("Round ({})/", round + 1);
        SetShown(mark + "Bg/TextWin", bFought && results[round]);
        SetShown(mark + "Bg/TextLose", bFought && !results[round]);
        SetShown(mark + "Effect", bShowCurrent && round == battle.GetRound());
    }
}

} // namespace lantern
