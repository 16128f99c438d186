#include "features/arena/ArenaPlayer.h"

#include "core/GameNumber.h"
#include "features/arena/ArenaOpponentList.h"
#include "features/dungeons/AdvancementProgress.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/guild/GuildWarService.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "tables/TableManager.h"

namespace lantern {

const ArenaUserEntry* FindOpponent(const PlayerData& player, BattleType type)
{
    switch (type) {
    case BattleType::ARENA:
        return &player.ArenaOpponents().GetFirst();
    case BattleType::ARENA_GLOBAL:
        return &player.ArenaGlobalOpponents().GetFirst();
    case BattleType::GUILD_WAR:
        return &player.GuildWar().GetOpponent().GetTarget().GetDeck();
    default:
        return nullptr;
    }
}

ArenaPlayer GetArenaPlayer(const PlayerData& player, BattleType type, TeamSide side)
{
    const auto make = [](const std::string& name, double rating) {
        return ArenaPlayer{name, rating, GameUtil::GetTierIndex(rating)};
    };
    if (side == TeamSide::PLAYER)
        return make(player.Profile().GetNickName(), type == BattleType::ARENA_GLOBAL
                                                        ? player.Dungeons().GetGlobalArenaRating()
                                                        : player.Dungeons().GetArenaRating());
    if (const ArenaUserEntry* opponent = FindOpponent(player, type))
        return make(opponent->GetNickName(), static_cast<double>(opponent->GetRating()));
    const AdvancementRow& step = player.Advancement().GetCurrentRow();
    return make(GetText(step.GetId()), static_cast<double>(step.GetStage()));
}

} // namespace lantern
