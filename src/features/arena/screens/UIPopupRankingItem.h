// A player's row in a leaderboard. A tap opens the player's profile.
#pragma once

#include "core/BattleTypes.h"
#include "ui/View.h"

namespace lantern {

class RankingEntry;

class UIPopupRankingItem : public View
{
public:
    void Reset(BattleType ranking, const RankingEntry& entry) const;
};

} // namespace lantern
