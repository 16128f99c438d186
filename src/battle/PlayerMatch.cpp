/*
 * Settles what a match costs and brings, in the order begin, end, leave. BeginRoundAsync secures
 * an arena opponent or registers a guild war attack, and raises a flag that the matching end step
 * lowers. EndAsync first asks FindDungeonInfo; types found there take the path of EndDungeonAsync,
 * and the others go through a switch. The helpers share one BattleResult by reference and fill in
 * the rewards or the rating change that the caller gets back. Leave comes last, because it drops
 * the arena opponent whose rating the end step still needs.
 */
#include "battle/PlayerMatch.h"

#include "battle/BattleRewards.h"
#include "battle/BattleTypeInfo.h"
#include "battle/DungeonRewards.h"
#include "core/constants/Battle.h"
#include "core/DungeonTable.h"
#include "core/Edition.h"
#include "core/GameDate.h"
#include "features/arena/ArenaOpponentList.h"
#include "features/arena/ArenaPlayer.h"
#include "features/dungeons/AdvancementProgress.h"
#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/dungeons/TowerProgress.h"
#include "features/events/EventStatus.h"
#include "features/events/GuideProgress.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/StoryProgress.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/RewardGrant.h"
#include "player/UserStateFlags.h"
#include "tables/TableManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

using enum BattleType;

// Runs for each round, but only round 0 notes the day. Arena types reach the save at the bottom,
// so the raised flag is part of what is saved before the fight; types without a case need no
// preparation and return at once.
Task<> PlayerMatch::BeginRoundAsync(BattleType type, int round)
{
    // Later rounds keep this day. A match that begins on day 10 and ends on day 11 still passes 10
    // to the daily rewards and the ticket count.
    if (round == 0)
        m_day = m_player.Profile().GetServerTimeDay();
    switch (type) {
    case ARENA:
        m_player.ArenaOpponents().EnsureOpponent();
        m_player.Dungeons().SetDoingArena(true);
        break;
    case ARENA_GLOBAL:
        m_player.ArenaGlobalOpponents().EnsureOpponent();
        m_player.Dungeons().SetDoingArenaGlobal(true);
        // Later rounds of the same match find the flag already raised and saved by round 0, so
        // they skip another wait for the save.
        if (round > 0)
            co_return;
        break;
    case GUILD_WAR:
        m_player.Guild().SetDoingGuildWarBattle(true);
        // Ends with a save of its own, so this case returns instead of going on to the common one.
        co_await RegisterGuildWarAttackAsync();
        co_return;
    default:
        co_return;
    }
    co_await m_player.Host().SaveWithTimeoutAsync();
}

Task<BattleResult> PlayerMatch::EndAsync(BattleOutcome outcome, int stage)
{
    BattleResult result{.outcome = outcome, .index = stage};
    if (const DungeonInfo* dungeon = FindDungeonInfo(outcome.type)) {
        // With bRewardsOnlyWins, a loss leaves the records alone and returns a result that holds
        // just the outcome and the stage. Without it, a loss is settled as well, as a duel needs
        // for its rating.
        if (outcome.bWin || !dungeon->bRewardsOnlyWins)
            co_await EndDungeonAsync(*dungeon, result);
        co_return result;
    }
    switch (outcome.type) {
    case ADVANCEMENT:
    case ADVENTURE:
    case TOWER:
    case TOWER_CHAR:
        co_await EndStageLadderAsync(result);
        break;
    case TRAINING:
        AddProgress(GuideProgressType::TRAINING, StoryProgressType::TRAINING);
        m_player.Quests().AddQuestProgress(QuestProgressKind::TRAINING, 1);
        // A track keeps a best score, so the outcome's win flag isn't asked here; any attempt may
        // raise the record.
        co_await EndRewardTrackAsync(m_player.Training(), outcome.score);
        break;
    case TOUCH_DUNGEON:
        AddProgress(GuideProgressType::NONE, StoryProgressType::TOUCH_DUNGEON);
        co_await EndRewardTrackAsync(m_player.TouchDungeon(), outcome.score);
        break;
    case DAILY_DUNGEON:
        if (!outcome.bWin)
            break;
        // Winning stage 4 stores 5. The index moves before the reward is looked up, so
        // GetDailyDungeonReward gets a player who is already past the stage just won; swapping
        // these steps could change the reward.
        m_player.Profile().SetDailyDungeonIndex(result.index + 1);
        AddProgress(GuideProgressType::NONE, StoryProgressType::DAILY_DUNGEON);
        result.reward = GetDailyDungeonReward(m_player, 1);
        co_await GrantDailyDungeonRewardAsync(m_player, result.reward, 1, m_day);
        break;
    case BOSS_RAID:
        // Counts before the check for a win, so a lost raid advances the story too, while a lost
        // daily dungeon doesn't.
        AddProgress(GuideProgressType::NONE, StoryProgressType::BOSS_RAID_DUNGEON);
        if (!outcome.bWin)
            break;
        m_player.BossRaidDice().SetIndex(result.index + 1);
        result.reward = GetBossRaidReward(m_player, 1);
        co_await GrantBossRaidRewardAsync(m_player, result.reward, 1, m_day);
        break;
    case EVENT_DUNGEON:
        if (!outcome.bWin)
            break;
        m_player.Events().SetStageCount(m_player.Events().GetSelectedEvent(), result.index + 1);
        co_await m_player.Host().SaveWithTimeoutAsync();
        break;
    case GUILD_BOSS:
        co_await GrantGuildDungeonRewardAsync(m_player, 0, 0);
        break;
    case GUILD_WAR:
        co_await EndGuildWarAsync(result);
        break;
    default:
        break;
    }
    m_player.Host().RefreshDots();
    co_return result;
}

// NONE leaves out that side, so one call serves types that count for the guide, the story or both.
// It adds single steps; callers that need another amount go to the guide directly.
void PlayerMatch::AddProgress(GuideProgressType guide, StoryProgressType story)
{
    if (guide != GuideProgressType::NONE)
        m_player.Guide().AddProgress(guide, 1);
    if (story != StoryProgressType::NONE)
        m_player.Story().AddProgress(story, 1);
}

// The reward rule picks the path. Cards leaves early, because its draw grants the rewards itself
// and may have to repeat that. Duel settles the rating and its goods before the common grant, and
// saves the arena entry after it, so that the entry carries the new rating.
Task<> PlayerMatch::EndDungeonAsync(const DungeonInfo& dungeon, BattleResult& result)
{
    const bool bDuel = dungeon.rewardRule == DungeonRewardRule::Duel;
    if (bDuel)
        EndDuel(dungeon, result);
    if (dungeon.rewardRule == DungeonRewardRule::Cards)
        co_return co_await EndTreasureAsync(dungeon, result);
    co_await GrantDungeonRewardsAsync(m_player, dungeon, result, 1);
    if (bDuel)
        co_await m_player.Host().SaveArenaEntryAsync(dungeon.type);
}

// Draws the treasure. If the world doesn't respond in time, the party returns to the lobby and gets the treasure later.
Task<> PlayerMatch::EndTreasureAsync(const DungeonInfo& dungeon, BattleResult& result)
{
    // The draw can go on after the wait below has timed out, when this coroutine and the caller's
    // result are gone. It therefore works on its own copy of the result, and shared ownership
    // keeps that copy alive for whichever side finishes last.
    const auto treasure = std::make_shared<Treasure>(Treasure{.result = result});
    co_await m_player.Host().AwaitWithTimeoutAsync(DrawTreasureAsync(dungeon, treasure));
    // From here on a draw that is still running has to show its items itself. If it has finished,
    // it has already read the flag and this changes nothing.
    treasure->bAwaited = false;
    if (!treasure->bDrawn)
        throw TaskCancelled{};
    result = treasure->result;
}

// Repeats the grant until it goes through, the session ends or no ticket is left. It may outlive
// the match's result screen, so the dungeon, held by reference, has to live as long as the draw.
Task<> PlayerMatch::DrawTreasureAsync(const DungeonInfo& dungeon, std::shared_ptr<Treasure> treasure)
{
    // Taken before the first wait, so that the handler can tell the two causes of TaskCancelled
    // apart: the end of the session, which must be passed on, and a grant that was cut short,
    // which is tried again.
    const TaskScope session = Scheduler::Get().Session();
    while (!treasure->bDrawn) {
        try {
            co_await GrantDungeonRewardsAsync(m_player, dungeon, treasure->result, 1);
            treasure->bDrawn = true;
            // Skips the save below and lets the loop condition end the loop. The save stands after
            // the handler because C++ doesn't allow co_await inside a catch block.
            continue;
        } catch (const TaskCancelled&) {
            if (session.IsCancelled())
                throw;
        }
        co_await m_player.Host().SaveAsync(); // waits until the world responds
        if (m_player.Dungeons().GetDungeonRecord(dungeon.type).GetTickets() <= 0)
            co_return; // another match has used the ticket
    }
    // If EndTreasureAsync is still waiting, it copies the result for the result screen, and a
    // popup would show the same items twice.
    if (treasure->bAwaited)
        co_return;
    RewardList rewards;
    for (const SummonResultEntry& item : treasure->result.items)
        rewards.emplace_back(dungeon.reward, item.GetId(), item.GetCount(), item.GetCount());
    m_player.Host().ShowPopupBuyComplete(std::move(rewards));
}

// FindOpponent must still find the opponent who was fought, since its result is used without a
// null check; Leave removes that opponent later. The rating changes before the reward is looked
// up, so GetArenaReward sees the player's new rating.
void PlayerMatch::EndDuel(const DungeonInfo& arena, BattleResult& result)
{
    const BattleType type = result.outcome.type;
    const bool bWin = result.outcome.bWin;
    result.ratingChange = ApplyArenaRatingChange(m_player, type, bWin, FindOpponent(m_player, type)->GetRating());
    result.reward = GetArenaReward(m_player, type, bWin);
    m_player.Profile().AddGoods(arena.reward, static_cast<double>(result.reward));
    if (type == ARENA)
        m_player.Dungeons().SetDoingArena(false);
    else
        m_player.Dungeons().SetDoingArenaGlobal(false);
}

// Stage ladders (towers, adventure, advancement): each victory unlocks the next stage.
Task<> PlayerMatch::EndStageLadderAsync(BattleResult& result)
{
    const BattleType type = result.outcome.type;
    // Adventure and tower count for two quests: a loss adds one try, a victory adds one try and
    // one clear.
    const bool bQuests = type == ADVENTURE || type == TOWER;
    if (bQuests)
        m_player.Quests().AddQuestProgress(QuestProgressKind::TRY_ADVENTURE_TOWER, 1);
    if (!result.outcome.bWin)
        co_return;
    if (bQuests)
        m_player.Quests().AddQuestProgress(QuestProgressKind::CLEAR_ADVENTURE_TOWER, 1);

    const int next = result.index + 1;
    // Each case reads its rewards before it moves the index, because the row getters take no stage
    // and answer for the player's current position. With index 7, next is 8; moving first would
    // pay the rewards of stage 8 for clearing stage 7.
    switch (type) {
    case ADVENTURE:
        result.rewards = m_player.Adventure().GetAdventureRow()->GetRewards();
        m_player.Adventure().SetIndex(next);
        // Passes the stage reached instead of a single step: clearing stage 7 hands over 8. That
        // is why this doesn't go through the AddProgress helper.
        m_player.Guide().AddProgress(GuideProgressType::ADVENTURE, next);
        break;
    case TOWER:
        result.rewards = m_player.Tower().GetTowerRow()->GetRewards();
        m_player.Tower().SetIndex(next);
        m_player.Guide().AddProgress(GuideProgressType::TOWER, next);
        break;
    case TOWER_CHAR:
        result.rewards = m_player.TowerChar().GetRow()->GetRewards();
        m_player.TowerChar().SetFloor(next);
        AddProgress(GuideProgressType::NONE, StoryProgressType::TOWER_CHAR_DUNGEON);
        break;
    // Only ADVANCEMENT gets here, as EndAsync sends no other types than the four of this ladder.
    default:
        result.rewards = m_player.Advancement().GetCurrentRow().GetRewards();
        m_player.Advancement().SetStep(next);
        AddProgress(GuideProgressType::ADVANCEMENT, StoryProgressType::ADVANCEMENT);
        break;
    }
    // The key is paid on victory, since a loss has returned above. Advancement costs none.
    if (type != ADVANCEMENT)
        m_player.Profile().AddGoods(GoodsType::GOLDEN_KEY, -1);
    GrantRewards(m_player, result.rewards, RewardAddType::NONE);
    // Has to follow the new step and the rewards: the advancement bonus, for one, goes into the
    // main stats.
    m_player.Host().RecalcStats();
    co_await m_player.Host().SaveWithTimeoutAsync();
}

Task<> PlayerMatch::EndRewardTrackAsync(RewardTrack& track, double score)
{
    // Keeps the higher value: with a record of 500, a score of 300 changes nothing and 800
    // replaces it.
    track.SetDamageMax(std::max(track.GetDamageMax(), score));
    co_await m_player.Host().SaveWithTimeoutAsync();
}

void PlayerMatch::Leave(const BattleOutcome& outcome)
{
    if (outcome.type == ARENA)
        m_player.ArenaOpponents().RemoveFirstAndRefill();
    if (outcome.type == ARENA_GLOBAL)
        m_player.ArenaGlobalOpponents().RemoveFirstAndRefill();

    // Asks for a review after a good result, if the edition has a store page.
    UserStateFlags& flags = m_player.StateFlags();
    // Review counts 0, 1 and 2 pass, so the offer appears at most three times. The count rises
    // before the screen opens, so closing it without an answer uses up an offer too.
    if (GameConstants::StorePageUrl.empty() || outcome.type != TREASURE_CHAR ||
        outcome.score < GameConstants::ReviewOfferMinValue || flags.IsReviewReceived() || flags.GetReviewCount() > 2)
        return;
    flags.SetReviewCount(flags.GetReviewCount() + 1);
    m_player.Host().OpenScreen(PopupId::UIPopupReview);
    // Leave isn't a coroutine and can't wait for the save.
    m_player.Host().SaveInBackground();
}

// --- the guild ---

void PlayerMatch::AdvanceGuildBoss()
{
    m_player.Guild().SetDungeonIndex(m_player.Guild().GetDungeonIndex() + 1);
}

// Since the player selected the target, its position may have got the defender of another day's war.
GuildWarMember* PlayerMatch::FindGuildWarTarget()
{
    GuildWarOpponent& opponent = m_player.GuildWar().GetOpponent();
    const GuildWarMember& chosen = opponent.GetTarget();
    const GuildWarMember* member = opponent.GetMemberAt(chosen.GetNodeIndex());
    // Name and day must both match the chosen defender, and the day must also be today's. If both
    // records are from yesterday they agree with each other, but the last test still turns them
    // down.
    if (!member || member->GetNickName() != chosen.GetNickName() || member->GetDay() != chosen.GetDay() ||
        member->GetDay() != GameUtil::GetServerDateKey())
        return nullptr;
    // Takes the fresh record but keeps the deck of the old target. The copy is completed before
    // SetTarget, which replaces the object that chosen refers to; chosen mustn't be used after
    // that. The returned pointer leads to the opponent's own target, so callers' changes land
    // there.
    GuildWarMember target = *member;
    target.SetDeck(std::move(opponent.GetTarget().GetDeck())); // which isn't loaded with the war
    opponent.SetTarget(std::move(target));
    return &opponent.GetTarget();
}

// Loads the guild first, so that the target is checked against current records and the count of
// running battles builds on the latest number. Without a valid target the member is still saved,
// and the flag tells the save that there is no target.
Task<> PlayerMatch::RegisterGuildWarAttackAsync()
{
    co_await m_player.Host().LoadGuildAsync();
    GuildWarMember* target = FindGuildWarTarget();
    if (target) {
        target->SetDoingBattle(target->GetDoingBattle() + 1);
        target->SetDoingBattleTime(GameUtil::GetServerTimeSeconds());
    }
    co_await m_player.Host().SaveGuildMemberAsync(target != nullptr);
}

Task<> PlayerMatch::EndGuildWarAsync(BattleResult& result)
{
    const bool bWin = result.outcome.bWin;
    GuildWarService& war = m_player.GuildWar();
    m_player.Guild().SetDoingGuildWarBattle(false);
    const auto points = GuildWarOpponent::GetPositionPoints(war.GetOpponent().GetTarget().GetNodeIndex());
    // A loss pays half, rounded to the nearest whole number, with halves going to the even one by
    // default: 25 points give 12.5 and so 12, while 15 give 7.5 and so 8.
    result.reward = bWin ? points : static_cast<std::int64_t>(std::nearbyint(static_cast<float>(points) * 0.5f));

    co_await m_player.Host().LoadGuildAsync();
    // Goods and the ticket are settled even if the target is no longer valid; the rating and the
    // defender's record below change only if it is. The ticket counts for the day the match began.
    m_player.Profile().AddGoods(GoodsType::GUILD_COIN, static_cast<double>(result.reward));
    m_player.Profile().AddGoods(GoodsType::GUILD_SEAL, static_cast<double>(result.reward));
    m_player.Profile().SpendDailyTickets(GoodsType::GUILD_DUNGEON_WAR_TICKET, 1, m_day);
    GuildWarMember* target = FindGuildWarTarget();
    if (target) {
        war.AddRating(result.reward);
        target->SetWin(bWin);
        // Takes back the mark that RegisterGuildWarAttackAsync set. A victory also brings the
        // defender to 0 HP, while a loss leaves the HP as loaded.
        target->SetDoingBattle(target->GetDoingBattle() - 1);
        target->SetDoingBattleTime(0);
        if (bWin)
            target->SetHp(0);
    }
    co_await m_player.Host().SaveGuildMemberAsync(target != nullptr);
}

} // namespace lantern
