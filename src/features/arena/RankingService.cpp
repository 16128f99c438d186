#include "features/arena/RankingService.h"

#include "core/GameConstants.h"

#include <algorithm>
#include <array>

namespace lantern {

namespace {

constexpr std::array Rankings = {
    RankingInfo{BattleType::LOBBY_STAGE_BOSS, "Stage", GameConstants::RelicUnlockStage, 1},
    RankingInfo{BattleType::WORLDBOSS, "WorldBoss", GameConstants::RelicUnlockStage, 1},
    RankingInfo{BattleType::ARENA, "Arena", GameConstants::ArenaUnlockStage, 1},
    RankingInfo{BattleType::ARENA_GLOBAL, "ArenaGlobal", GameConstants::ArenaGlobalUnlockStage, 2},
};

} // namespace

const RankingInfo* RankingService::FindRanking(BattleType type)
{
    const auto found = std::ranges::find(Rankings, type, &RankingInfo::type);
    return found != Rankings.end() ? &*found : nullptr;
}

void RankingService::Reset()
{
    for (const RankingInfo& ranking : Rankings)
        m_rankings[ranking.type] = {};
}

void RankingService::VisitFields(DocumentFields& document)
{
    document.Map("RankingReward", [this](DocumentFields& fields) {
        for (auto& [type, ranking] : m_rankings)
            fields.Map(ToInt(type),
                       [&date = ranking.rewardDate](DocumentFields& reward) { reward.Required("Value", date); });
    });
}

} // namespace lantern
