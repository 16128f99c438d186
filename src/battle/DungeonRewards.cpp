#include "battle/DungeonRewards.h"

#include "battle/BattleRewards.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/events/GuideProgress.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/shared/DungeonTable.h"
#include "tables/TableManager.h"

namespace lantern {

void PayDungeon(PlayerData& player, BattleResult& result, int count)
{
    using enum BattleType;
    const BattleType type = result.outcome.type;
    const auto pay = [&](GoodsType goods, std::int64_t amount) {
        result.reward = amount;
        player.Profile().AddGoods(goods, static_cast<double>(amount));
    };
    const auto perKill = [&] {
        return ComputeDungeonReward(player, type, result.index) * static_cast<std::int64_t>(result.outcome.score) *
               count;
    };
    switch (type) {
    case GOLD_DUNGEON:
        return pay(GoodsType::GOLD, perKill());
    case EXP_DUNGEON:
        pay(GoodsType::EXP, perKill());
        return player.Profile().SetExp(player.Profile().GetExp() + static_cast<double>(result.reward));
    case BREAKTHROUGH_DUNGEON:
        return pay(GoodsType::BREAKTHROUGH, perKill());
    case WORLDBOSS:
        return pay(GoodsType::WORLDBOSS_STONE, ComputeDungeonReward(player, type, 0, result.outcome.score) * count);
    case TOTEM_DUNGEON:
        return pay(GoodsType::TOTEM, std::int64_t(Tables().GetDungeon(type, result.index).GetRewardCount()) * count);
    case IFRIT_DUNGEON:
        return pay(GoodsType::IFRIT, std::int64_t(Tables().GetDungeon(type, result.index).GetRewardCount()) * count);
    case RELIC_DUNGEON:
        AddRelicExp(player, result.index, count);
        result.reward = std::int64_t(Tables().GetRelicDungeon(result.index).GetRelicCount()) * count;
        return;
    default:
        result.items = GrantTreasureReward(player, type, result.index, count);
    }
}

Task<> BookDungeonAsync(PlayerData& player, const DungeonInfo& dungeon, const BattleResult& result, int count)
{
    if (dungeon.guide != GuideProgressType::NONE)
        player.Guide().AddProgress(dungeon.guide, count);
    if (dungeon.story != StoryProgressType::NONE)
        player.Story().AddProgress(dungeon.story, dungeon.bStoryCountsSweeps ? count : 1);
    player.Quests().AddQuestProgress(QuestProgressKind::DUNGEON_PLAY, count);

    DungeonProgress& record = player.Dungeons().GetDungeonRecord(dungeon.type);
    const bool bRating = dungeon.type == BattleType::ARENA || dungeon.type == BattleType::ARENA_GLOBAL;
    if (!bRating && result.outcome.score > record.GetValue(result.index))
        record.SetValue(result.index, result.outcome.score);
    record.SpendTickets(count);
    player.Host().RefreshDots();
    co_await player.Host().SaveAsync(GetSavedParts(SaveKind::DUNGEON));
}

Task<BattleResult> SweepDungeonAsync(PlayerData& player, BattleType type, int count)
{
    const DungeonProgress& record = player.Dungeons().GetDungeonRecord(type);
    BattleResult result{.index = record.GetFloorIndex()};
    result.outcome = {.type = type, .bWin = true, .score = record.GetValue(result.index)};
    PayDungeon(player, result, count);
    co_await BookDungeonAsync(player, record.GetInfo(), result, count);
    co_return result;
}

} // namespace lantern
