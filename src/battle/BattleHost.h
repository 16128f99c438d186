// Interface between a battle and the player's records: it supplies parties and stages and takes the results. Tests and
// benchmarks implement it with data of their own.
#pragma once

#include "battle/StatBlock.h"
#include "core/BattleTypes.h"
#include "core/Reward.h"
#include "engine/async/Task.h"
#include "player/shared/SummonResult.h"

#include <array>
#include <cstdint>
#include <vector>

namespace lantern {

class BattleObserver;

// A hero on a place of a formation.
struct PartyMember
{
    int slot = 0; // place, 0 to 24
    int charId = 0;
    int costumeId = 0;
    StatBlock stats{};
};

// The player's stage in a kind of battle, and its enemies.
struct BattleStage
{
    std::int64_t level = 1; // of the enemies
    int index = 0;          // of the stage within its kind, from 0
    int monster1 = 0;       // characters that the stage's row names
    int monster2 = 0;
    int boss = 0;
    int map = 0;
    std::array<double, 3> weakness{}; // per cent that enemies lack of ATTACK, DEFENSE and HP
};

// Things that happen in a fight and that quests, guide and missions count.
enum class BattleEvent
{
    Steered,
    SkillUsed,
    EnemyKilled,
    PlayedSecond,
    PlayedMinute
};

// How a match ended.
struct BattleOutcome
{
    BattleType type = BattleType::NONE;
    bool bWin = false;
    bool bGiveUp = false; // nothing is paid and nothing is spent
    double score = 0;     // enemies struck down, or damage done
};

// What it brought, for the screen that shows it.
struct BattleResult
{
    BattleOutcome outcome;
    int index = 0;           // stage that was fought
    std::int64_t reward = 0; // amount of the goods that this kind of battle pays
    int ratingChange = 0;
    RewardList rewards;     // of the stage's row
    SummonResultList items; // heroes, pets or figures that were found
};

class BattleHost
{
public:
    virtual ~BattleHost() = default;

    // --- parties ---

    // The party of a side: the deck of this battle and round, or the opponent's saved team. In the deck's order.
    virtual std::vector<PartyMember> GetParty(TeamSide /*side*/, BattleType /*type*/, int /*round*/) { return {}; }
    virtual int GetMainChar(BattleType /*type*/, int /*round*/) { return 0; } // leads the own party
    virtual int GetPetId(TeamSide /*side*/, BattleType /*type*/) { return 0; }
    virtual StatBlock CalcStats(int /*charId*/) { return {}; } // of an own hero, with everything that raises them
    virtual BattleStage GetStage(BattleType /*type*/) { return {}; }
    virtual bool AreEnemiesDisabled() { return false; } // during the first step of the guide

    // --- results ---

    virtual void Count(BattleEvent /*event*/) {}
    // Pays for an enemy of the lobby's stage, or says what one in a dungeon will bring at the end. Tells the observer.
    virtual void RewardKill(BattleType /*type*/, BattleObserver& /*observer*/) {}

    // The stage's boss. A victory is paid, and the next stage begins.
    virtual bool IsAutoBoss() { return false; } // the next fight starts by itself
    virtual void StopAutoBoss() {}
    virtual void BeginStageBoss() {}
    virtual void EndStageBoss(bool /*bClear*/, BattleObserver& /*observer*/) {}

    // Before each round of a match: opponents are there when it returns, what must be saved is saved when it ends.
    virtual Task<> BeginRoundAsync(BattleType /*type*/, int /*round*/) { co_return; }
    // After a match: everything is paid, counted and saved.
    virtual Task<BattleResult> EndMatchAsync(BattleOutcome outcome) { co_return BattleResult{.outcome = outcome}; }
    virtual void LeaveMatch(const BattleOutcome& /*outcome*/) {} // the player has seen the result
    virtual void AdvanceGuildBoss() {}                           // one has fallen, the next one comes
};

} // namespace lantern
