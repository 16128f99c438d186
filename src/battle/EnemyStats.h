// Calculates the stats of enemies from their level and the battle type, and lists the special stage bosses.
#pragma once

#include "battle/BattleHost.h"

namespace lantern {

// Boss of a stage. After stage 10,000, five of every ten thousand stages have a special one, or a group of them.
struct StageBossInfo
{
    BossVariant variant = BossVariant::NONE;
    int stage = 0; // modulo 10000
    int charId = 0;
    int count = 1; // all of them have to be defeated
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
