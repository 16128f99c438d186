/*
 * Maps a battle type to the player's own progress record that holds its stage, and writes the
 * given number there. Types without a case of their own go to their dungeon record, provided
 * FindDungeonInfo knows them; for the others the call changes nothing. The number is stored as it
 * comes, so the caller passes it in the unit of that record, such as a stage for the lobby or an
 * index for the tower.
 */
#include "StageSelection.h"

#include "core/DungeonTable.h"
#include "features/dungeons/AdvancementProgress.h"
#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/dungeons/TowerProgress.h"
#include "features/events/EventStatus.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/guild/GuildMembership.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"

namespace lantern {

void SelectStage(PlayerData& player, BattleType type, int stage)
{
    switch (type) {
    case BattleType::LOBBY:
    case BattleType::LOBBY_STAGE_BOSS:
        return player.Profile().SetStage(stage);
    case BattleType::ADVANCEMENT:
        return player.Advancement().SetStep(stage);
    case BattleType::ADVENTURE:
        return player.Adventure().SetIndex(stage);
    case BattleType::TOWER:
        return player.Tower().SetIndex(stage);
    case BattleType::TOWER_CHAR:
        return player.TowerChar().SetFloor(stage);
    case BattleType::GUILD_BOSS:
        return player.Guild().SetDungeonIndex(stage);
    case BattleType::DAILY_DUNGEON:
        return player.Profile().SetDailyDungeonIndex(stage);
    case BattleType::EVENT_DUNGEON:
        // Both calls name the same event, so the selected event is the one whose stage was set.
        player.Events().SetSelectedEvent(EventType::EVENT_DUNGEON01);
        return player.Events().SetStageCount(EventType::EVENT_DUNGEON01, stage);
    case BattleType::BOSS_RAID:
        return player.BossRaidDice().SetIndex(stage);
    default:
        if (FindDungeonInfo(type))
            player.Dungeons().GetDungeonRecord(type).SetFloorIndex(stage);
    }
}

} // namespace lantern
