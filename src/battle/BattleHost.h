// Interface between a battle and the player's records: supplies parties and stages, and receives results. Tests and
// benchmarks implement it with their own data.
#pragma once

#include "core/BattleTypes.h"
#include "core/Reward.h"
#include "core/StatBlock.h"
#include "engine/async/Task.h"
#include "player/shared/SummonResult.h"

#include <array>
#include <cstdint>
#include <vector>

namespace lantern {

class BattleObserver;

struct PartyMember
{
    int slot = 0; // of the formation, 0 to 24
    int charId = 0;
    int costumeId = 0;
    StatBlock stats{};
};

// The player's current stage of a battle type, and its enemies.
struct BattleStage
{
    std::int64_t level = 1; // of the enemies
    int index = 0;          // of the stage, from 0
    int monster1 = 0;       // characters from the stage's table row
    int monster2 = 0;
    int boss = 0;
    int map = 0;
    std::array<double, 3> weakness{}; // reduction of the enemies' ATTACK, DEFENSE and HP in per cent
};

// Events that quests, guide and missions count.
enum class BattleEvent
{
    PartySteered,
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
    bool bGiveUp = false; // no reward, no cost
    double score = 0;     // defeated enemies, or damage
};

// Outcome and rewards of a match, for the result screen.
struct BattleResult
{
    BattleOutcome outcome;
    int index = 0;           // of the stage
    std::int64_t reward = 0; // amount of the battle type's own goods
    int ratingChange = 0;
    RewardList rewards;     // from the stage's table row
    SummonResultList items; // drawn heroes, pets or figures
};

class BattleHost
{
public:
    virtual ~BattleHost() = default;

    // --- parties ---

    // The deck for this battle and round, or the opponent's saved team, in the order of the slots.
    virtual std::vector<PartyMember> GetParty(TeamSide /*side*/, BattleType /*type*/, int /*round*/) { return {}; }
    virtual int GetMainChar(BattleType /*type*/, int /*round*/) { return 0; } // leader of the player's party
    virtual int GetPetId(TeamSide /*side*/, BattleType /*type*/) { return 0; }
    virtual StatBlock CalcStats(int /*charId*/) { return {}; } // of the player's hero, with all bonuses
    virtual BattleStage GetStage(BattleType /*type*/) { return {}; }
    virtual bool AreEnemiesDisabled() { return false; } // during the first step of the guide

    // --- results ---

    virtual void CountEvent(BattleEvent /*event*/) {}
    // Grants the reward for a kill in the lobby. In a dungeon, only reports the amount that the kill adds to the final
    // reward. Notifies the observer.
    virtual void RewardKill(BattleType /*type*/, BattleObserver& /*observer*/) {}

    // Stage boss. A victory grants a reward and unlocks the next stage.
    virtual bool IsAutoBoss() { return false; } // the next fight starts automatically
    virtual void StopAutoBoss() {}
    virtual void BeginStageBoss() {}
    virtual void EndStageBoss(bool /*bClear*/, BattleObserver& /*observer*/) {}

    // Before each round of a match. Opponents are available when the call returns, before the task has finished saving.
    virtual Task<> BeginRoundAsync(BattleType /*type*/, int /*round*/) { co_return; }
    // After a match: grants rewards, counts progress and saves.
    virtual Task<BattleResult> EndMatchAsync(BattleOutcome outcome) { co_return BattleResult{.outcome = outcome}; }
    virtual void LeaveMatch(const BattleOutcome& /*outcome*/) {} // after the result screen
    virtual void AdvanceGuildBoss() {}                           // to the next one, after a victory
};

} // namespace lantern
