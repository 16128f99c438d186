#include "battle/DungeonRewards.h"

#include "battle/BattleRewards.h"
#include "core/DungeonTable.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/events/GuideProgress.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"

namespace lantern {

namespace {

void GrantReward(PlayerData& player, const DungeonInfo& dungeon, BattleResult& result, int count)
{
    const auto grant = [&](std::int64_t amount) {
        result.reward = amount * count;
        player.Profile().AddGoods(dungeon.reward, static_cast<double>(result.reward));
        if (dungeon.reward == GoodsType::EXP)
            player.Profile().SetExp(player.Profile().GetExp() + static_cast<double>(result.reward));
    };
    switch (dungeon.rewardRule) {
    case DungeonRewardRule::None:
    case DungeonRewardRule::Duel:
    case DungeonRewardRule::Cards:
        return;
    case DungeonRewardRule::Kills:
        return grant(ComputeDungeonReward(player, dungeon.type, result.index) *
                     static_cast<std::int64_t>(result.outcome.score));
    case DungeonRewardRule::Damage:
        return grant(ComputeDungeonReward(player, dungeon.type, 0, result.outcome.score));
    case DungeonRewardRule::Stage:
        return grant(Tables().GetDungeon(dungeon.type, result.index).GetRewardCount());
    case DungeonRewardRule::Relic:
        AddRelicExp(player, result.index, count);
        result.reward = std::int64_t(Tables().GetRelicDungeon(result.index).GetRelicCount()) * count;
    }
}

void CountClears(PlayerData& player, const DungeonInfo& dungeon, const BattleResult& result, int count)
{
    if (dungeon.guide != GuideProgressType::NONE)
        player.Guide().AddProgress(dungeon.guide, count);
    if (dungeon.story != StoryProgressType::NONE)
        player.Story().AddProgress(dungeon.story, dungeon.bStoryCountsSweeps ? count : 1);
    player.Quests().AddQuestProgress(QuestProgressKind::DUNGEON_PLAY, count);

    DungeonProgress& record = player.Dungeons().GetDungeonRecord(dungeon.type);
    const bool bDuel = dungeon.rewardRule == DungeonRewardRule::Duel;
    if (!bDuel && result.outcome.score > record.GetValue(result.index))
        record.SetValue(result.index, result.outcome.score);
    record.SpendTickets(count);
    player.Host().RefreshDots();
}

} // namespace

Task<> GrantDungeonRewardsAsync(PlayerData& player, const DungeonInfo& dungeon, BattleResult& result, int count)
{
    if (dungeon.rewardRule != DungeonRewardRule::Cards) {
        GrantReward(player, dungeon, result, count);
        CountClears(player, dungeon, result, count);
        co_return co_await player.Host().SaveWithTimeoutAsync();
    }
    result.items = co_await player.Host().DrawAsync([&player, &dungeon, result, count](DrawTransaction& draw) {
        SummonResultList items = GrantTreasureReward(draw, player, dungeon, result.index, count);
        CountClears(player, dungeon, result, count);
        return items;
    });
}

Task<BattleResult> SweepDungeonAsync(PlayerData& player, BattleType type, int count)
{
    const DungeonProgress& record = player.Dungeons().GetDungeonRecord(type);
    BattleResult result{.index = record.GetFloorIndex()};
    result.outcome = {.type = type, .bWin = true, .score = record.GetValue(result.index)};
    co_await GrantDungeonRewardsAsync(player, record.GetInfo(), result, count);
    co_return result;
}

} // namespace lantern
