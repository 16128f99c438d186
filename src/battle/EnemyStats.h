// Stats of the enemies in every kind of battle, made from one number: their level.
#pragma once

#include "battle/BattleHost.h"

namespace lantern {

// The bosses of a stage. Five stages of every ten thousand have one of their own, some of them in numbers.
struct StageBossInfo
{
    BossVariant variant = BossVariant::NONE;
    int stage = 0; // of ten thousand
    int charId = 0;
    int count = 1; // all of them must fall
    float spread = 0;
    float scale = 2;
    double attackFactor = 1;
    double hpFactor = 1;
};
const StageBossInfo& GetStageBossInfo(BossVariant variant);
const StageBossInfo& GetStageBossInfo(std::int64_t stage);

StatBlock MakeEnemyStats(BattleType type, const BattleStage& stage, UnitKind kind = UnitKind::CHAR,
                         BossVariant variant = BossVariant::NONE);

} // namespace lantern
