// Towers and adventure: stages in a fixed order, each for a golden key.
#pragma once

#include "core/BattleTypes.h"
#include "core/Reward.h"
#include "ui/shared/AutoButton.h"

namespace lantern {

class ClimbView;

struct ClimbStage
{
    int enemyStage;
    const RewardList* rewards; // none above the last stage
};

struct ClimbInfo
{
    BattleType type;
    AutoOption option;
    int (*getNext)(); // stage that can be entered, from 0
    ClimbStage (*findStage)(int index);
    ClimbView* (*open)(int index); // the screen of a stage
};

const ClimbInfo& GetClimb(BattleType type);

} // namespace lantern
