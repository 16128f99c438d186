/*
 * Computes what battles and sweeps pay, and books it on the player's data. The amount functions
 * only read the player; the granting functions change ratings, collections, goods and tickets. The
 * three coroutines expect a finished amount, and make all their changes before the save that they
 * await, so that one save covers the reward and its cost.
 */
#include "battle/BattleRewards.h"

#include "core/constants/Dungeons.h"
#include "core/constants/Social.h"
#include "core/DungeonTable.h"
#include "core/GameDate.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/FigureCollection.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/growth/RelicCollection.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/StageRewards.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {

std::int64_t AddRelicBonus(const PlayerData& player, std::int64_t amount, RelicEffectType relic)
{
    // The relic value is a percentage, and a fraction of the bonus is dropped: 1000 with a value
    // of 25 gives 1250.
    const double bonus = static_cast<double>(amount) * player.Relics().SumRelicValue(relic) * 0.01;
    return amount + static_cast<std::int64_t>(bonus);
}

// Sums a reward for each digit of the damage, and interpolates by the first digit.
std::int64_t ComputeWorldBossReward(double damage)
{
    std::int64_t total = 0;
    std::int64_t step = 0;
    double firstDigit = damage;
    // Damage of 5000 reaches 10, 100 and 1000, so the steps 800, 1000 and 1200 add up to 3000.
    // Damage below 10 reaches none, which leaves both step and total at 0.
    for (int digit = 1; digit <= 100 && std::pow(10, digit) <= damage; ++digit) {
        step = 600 + 200 * digit;
        total += step;
    }
    while (firstDigit >= 10)
        firstDigit = std::trunc(firstDigit * 0.1);
    // Adds a part of the last step by the leading digit: for 5000 that is 1200 * 5 / 9, cut to
    // 666, for a total of 3666. A leading 9 adds the whole step.
    return total + static_cast<std::int64_t>(static_cast<double>(step) * std::max(1.0, firstDigit) / 9);
}

} // namespace

// --- amounts ---

std::int64_t ComputeDungeonReward(const PlayerData& player, BattleType type, int stage, double damage)
{
    const DungeonRow& row = Tables().GetDungeon(type, stage);
    switch (type) {
    case BattleType::GOLD_DUNGEON: {
        // The income is that of the stage named in the dungeon's row, not of the dungeon stage
        // passed in. Its fraction is cut before the multiplier applies.
        const auto gold = static_cast<std::int64_t>(ComputeStageIncome(player, 1, row.GetStage()).gold);
        return AddRelicBonus(player, GameConstants::DungeonRewardMultiplier * gold, RelicEffectType::DUNGEON_GOLD);
    }
    case BattleType::EXP_DUNGEON: {
        const auto exp = static_cast<std::int64_t>(ComputeStageIncome(player, 1, row.GetStage()).exp);
        return AddRelicBonus(player, GameConstants::DungeonRewardMultiplier * exp, RelicEffectType::DUNGEON_EXP);
    }
    case BattleType::WORLDBOSS:
        return AddRelicBonus(player, ComputeWorldBossReward(damage), RelicEffectType::DUNGEON_WORLDBOSS);
    default:
        // Other types pay the fixed count from the table, without a relic bonus or any effect of
        // damage.
        return row.GetRewardCount();
    }
}

std::int64_t GetDailyDungeonReward(const PlayerData& player, int count)
{
    // Index 3 pays 560 per victory, so two victories give 1120. The product with the count is
    // computed in 64 bits.
    return std::int64_t(player.Profile().GetDailyDungeonIndex() * 20 + 500) * count;
}

std::int64_t GetBossRaidReward(const PlayerData& player, int count)
{
    return std::int64_t(player.BossRaidDice().GetIndex() + 101) * count;
}

std::int64_t GetGuildBossReward(const PlayerData& player, int count)
{
    return std::int64_t(player.Guild().GetDungeonIndex() * 10 + 500) * count;
}

std::int64_t GetArenaReward(const PlayerData& player, BattleType arena, bool bWin)
{
    const bool bGlobal = arena == BattleType::ARENA_GLOBAL;
    // The two arenas have separate tiers and relic effects, so both must be picked by the same
    // flag. A win pays twice as much as a defeat.
    const int tier = bGlobal ? player.Dungeons().GetGlobalArenaTier() : player.Dungeons().GetArenaTier();
    const std::int64_t reward = std::int64_t(tier) * (bWin ? 1000 : 500);
    return AddRelicBonus(player, reward,
                         bGlobal ? RelicEffectType::DUNGEON_ARENA_GLOBAL : RelicEffectType::DUNGEON_ARENA);
}

std::int64_t GetDailyDungeonTarget(const PlayerData& player)
{
    const double index = player.Profile().GetDailyDungeonIndex();
    // Grows slightly faster than the power 1.7 of the index, and ends as a multiple of 100: index
    // 0 gives 100, and index 1 gives 328, rounded to 300.
    const double level = std::round((index * 0.01 + 1) * std::pow(index + 1, 1.7) * 100);
    return static_cast<std::int64_t>(std::round(level / 100) * 100);
}

// --- granting ---

int ApplyArenaRatingChange(PlayerData& player, BattleType arena, bool bWin, std::int64_t opponentRating)
{
    DungeonDataSet& dungeons = player.Dungeons();
    const bool bGlobal = arena == BattleType::ARENA_GLOBAL;
    const double own = bGlobal ? dungeons.GetGlobalArenaRating() : dungeons.GetArenaRating();
    const float lead = static_cast<float>(static_cast<double>(opponentRating) - own);
    // The expected score is 0.5 for equal ratings. Against an opponent who is 1000 points ahead it
    // falls to 1/11, so a win there earns more and a defeat costs less.
    const float expected = 1 / (std::pow(10.0f, lead / 1000) + 1);
    int change = static_cast<int>(std::nearbyint(((bWin ? 1 : 0) - expected) * GameConstants::ArenaRatingStake));
    // Even a certain win earns at least 10 points. A defeat costs between 10 and 35.
    change = bWin ? std::max(change, 10) : std::clamp(change, -35, -10);
    // Wins and defeats are counted for the other arena only, hence the early return.
    if (bGlobal) {
        dungeons.AddGlobalArenaRating(change);
        return change;
    }
    dungeons.AddArenaRating(change);
    if (bWin)
        dungeons.SetArenaWin(dungeons.GetArenaWin() + 1);
    else
        dungeons.SetArenaLose(dungeons.GetArenaLose() + 1);
    return change;
}

SummonResultList GrantTreasureReward(DrawTransaction& draw, PlayerData& player, const DungeonInfo& dungeon, int stage,
                                     int count)
{
    const DungeonRow& row = Tables().GetDungeon(dungeon.type, stage);
    // From here on `count` is the number of draws, not clears: 3 clears of a stage with a reward
    // count of 2 make 6 draws.
    count *= row.GetRewardCount();
    switch (dungeon.reward) {
    case GoodsType::CHAR:
        return player.Characters().Draw(draw, count, row.GetRates()).entries;
    case GoodsType::PET:
        return player.Pets().Draw(draw, count, row.GetRates()).entries;
    case GoodsType::FIGURE:
        return player.Figures().DrawFigures(draw, count, row.GetRates());
    default:
        return {};
    }
}

void AddRelicExp(PlayerData& player, int stage, int count)
{
    const RelicDungeonRow& row = Tables().GetRelicDungeon(stage);
    // If the player has no record of this relic, nothing is added.
    if (RelicRecord* relic = player.Relics().FindRelic(row.GetRelicId()))
        relic->AddQuantity(std::int64_t(row.GetRelicCount()) * count);
}

Task<> GrantDailyDungeonRewardAsync(PlayerData& player, std::int64_t amount, int count, int day)
{
    // The reward and the ticket cost are both booked before the coroutine can suspend, so the save
    // can't contain one without the other.
    player.Profile().AddGoods(GoodsType::DAILY_DUNGEON_COIN, static_cast<double>(amount));
    player.Profile().SpendDailyTickets(GoodsType::DAILY_DUNGEON_TICKET, count, day);
    co_await player.Host().SaveWithTimeoutAsync();
}

Task<> GrantBossRaidRewardAsync(PlayerData& player, std::int64_t amount, int count, int day)
{
    player.Profile().AddGoods(GoodsType::BOSS_RAID_COIN, static_cast<double>(amount));
    player.Profile().SpendDailyTickets(GoodsType::BOSS_RAID_TICKET, count, day);
    co_await player.Host().SaveWithTimeoutAsync();
}

Task<bool> GrantGuildDungeonRewardAsync(PlayerData& player, std::int64_t amount, int count)
{
    // Day and week are read before the guild loads, because midnight or the end of the week may
    // pass during the wait. The tickets then still count for the day on which the call began.
    const int day = player.Profile().GetServerTimeDay();
    const int week = GameUtil::GetWeekKey(0);
    co_await player.Host().LoadGuildAsync();
    // Checks membership on the freshly loaded guild, before any change, so a refusal costs no
    // tickets.
    if (!player.GuildWar().GetMyGuildMember())
        co_return false;
    player.Profile().AddGoods(GoodsType::GUILD_COIN, static_cast<double>(amount));
    player.Profile().AddGoods(GoodsType::GUILD_EMBLEM, static_cast<double>(amount));
    player.Profile().SpendDailyTickets(GoodsType::GUILD_DUNGEON_TICKET, count, day);
    if (week == GameUtil::GetWeekKey(0)) // else the ranking is closed
        player.GuildWar().AddRating(amount);
    co_await player.Host().SaveGuildMemberAsync(false);
    co_return true;
}

} // namespace lantern
