// Simulates the current battle: the endless one in the lobby with its stage bosses, or a match of any other type.
// Notifies screens through BattleObserver; BattleHost supplies the player's data and receives the results.
#pragma once

#include "battle/BattleContext.h"
#include "battle/BattleHost.h"
#include "battle/BattleTeam.h"
#include "battle/SkillExecutor.h"
#include "core/BattleTypes.h"

#include <cstdint>
#include <vector>

namespace lantern {

class BattleObserver;

class BattleModeManager
{
public:
    static BattleModeManager& Get(); // the game's

    explicit BattleModeManager(std::uint64_t seed);

    // Both must outlive the manager. Null removes them.
    void SetHost(BattleHost* host);
    void SetObserver(BattleObserver* observer);
    BattleHost& GetHost() const { return *m_host; }
    BattleObserver& GetObserver() const { return *m_observer; }
    BattleContext& GetContext() { return m_context; }

    void Reset(); // no battle, no units
    void ReturnToLobby();

    // Simulates the fixed timesteps that fit into the frame. The remaining time is added to the next frame: to draw
    // units smoothly, interpolate between their last two positions by GetStepFraction.
    void Tick(double seconds, double unscaledSeconds);
    void Step();
    float GetStepFraction() const { return m_accumulator / BattleContext::StepSeconds; }

    // --- stage boss ---

    void StartStageBoss(); // from the lobby only
    // Ends the fight as a defeat; false if there is none. `bGiveUp` also switches auto boss off.
    bool EndStageBoss(bool bGiveUp);
    // Respawns the party after a change of the deck. Gives up a fight against a stage boss; true if there was one.
    bool RespawnParty();

    // --- matches ---

    Task<> PrepareBattleAsync(BattleType type);
    void EndBattle(bool bGiveUp = false);
    void LeaveBattle(); // after the result screen

    // --- events of units ---

    void OnUnitDie(BattleUnit& unit);
    void OnDeathAnimationEnd(BattleUnit& unit); // monsters have despawned
    void AddScore(double score);

    // --- state ---

    BattleType GetBattleType() const { return m_eBattleType; }
    bool IsInDungeon() const;
    BattleTeam& GetTeam(TeamSide side) { return side == TeamSide::PLAYER ? m_playerTeam : m_enemyTeam; }
    SkillExecutor& GetSkillExecutor() { return m_skillExecutor; }
    double GetBattleScore() const { return m_battleScore; } // defeated enemies, or damage to a score boss
    double GetSleepKillCount() const { return m_sleepKillCount; }
    void SetSleepKillCount(double count) { m_sleepKillCount = count; }
    int GetDefeatedCount() const { return m_defeatedCount; } // despawned enemies
    float GetRemainTime() const { return m_remainTime; }
    int GetRound() const { return m_round; }                                    // of the match, from 0
    const std::vector<bool>& GetRoundResults() const { return m_roundResults; } // true: won
    bool IsBattleEnding() const { return m_bEnding; }
    bool IsTimeUp() const { return m_bEnding && m_remainTime <= 0; } // the time limit has ended the battle
    bool IsOpening() const { return m_openingTime > 0; }
    bool IsBattleHeld() const { return m_bHeld || IsOpening(); }
    void SetBattleHeld(bool bHeld) { m_bHeld = bHeld; } // pauses all units during a dialogue
    std::uint64_t GetStateHash() const;                 // to compare two simulations
    bool IsDamageCounted() const { return m_bDamageCounted; }
    void SetDamageCounted(bool bCounted) { m_bDamageCounted = bCounted; }

private:
    // Set during the simulation of units, and handled after it.
    enum class PendingEvent
    {
        None,
        RoundOver,
        GiveUp,
        NextGuildBoss,
        BossWon,
        BossLost
    };

    void SetBattle(BattleType type);
    void HitTappedUnits();
    void UpdateOpening();
    void UpdateCountdown();
    void UpdateStageEnd();
    void HandlePendingEvent();
    void EndRound(bool bGiveUp);
    Task<> EndMatchAsync(BattleOutcome outcome);
    bool IsRoundWon() const;
    bool IsStageBossAlive() const;
    void CountPlayTime(double seconds);

    BattleContext m_context;
    BattleHost* m_host;
    BattleObserver* m_observer;

    BattleType m_eBattleType = BattleType::NONE;
    BattleTeam m_playerTeam{*this, TeamSide::PLAYER};
    BattleTeam m_enemyTeam{*this, TeamSide::ENEMY};
    SkillExecutor m_skillExecutor;

    double m_battleScore = 0;
    double m_sleepKillCount = 0;
    int m_defeatedCount = 0;
    float m_remainTime = 0;
    float m_openingTime = 0;
    float m_stageEndTime = 0; // since a stage boss was won or lost
    int m_round = 0;
    std::vector<bool> m_roundResults;
    PendingEvent m_ePending = PendingEvent::None;
    bool m_bEnding = false;
    bool m_bHeld = false;
    bool m_bBossWon = false;
    bool m_bDamageCounted = true;

    double m_accumulator = 0; // seconds that aren't simulated yet
    double m_playSeconds = 0;
    int m_playMinuteSeconds = 0;
};

} // namespace lantern
