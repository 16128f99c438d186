/*
 * Marks each round as won, lost or not yet fought, from the results that the battle has gathered
 * so far.
 */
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
        // Keeps the lines below from reading past the results: with {true, false}, round 1 shows a
        // win, round 2 a loss and round 3 neither.
        const bool bFought = round < static_cast<int>(results.size());
        const std::string roundPath = fmt::format("Round ({})/", round + 1);
        SetShown(roundPath + "Bg/TextWin", bFought && results[round]);
        SetShown(roundPath + "Bg/TextLose", bFought && !results[round]);
        SetShown(roundPath + "Effect", bShowCurrent && round == battle.GetRound());
    }
}

} // namespace lantern
