// Stage ladders: the towers and the adventure, whose stages are cleared in a fixed order. Each victory costs a golden
// key.
#pragma once

#include "core/BattleTypes.h"
#include "core/Reward.h"
#include "ui/shared/AutoButton.h"

namespace lantern {

class LadderStageView;

struct LadderStage
{
    int enemyStage;
    const RewardList* rewards; // null if there is no such stage
};

struct StageLadder
{
    BattleType type;
    AutoOption autoOption;
    int (*getNext)(); // index of the stage that can be entered
    LadderStage (*findStage)(int index);
    LadderStageView* (*open)(int index); // opens the screen of a stage
};

const StageLadder& GetStageLadder(BattleType type);

} // namespace lantern
