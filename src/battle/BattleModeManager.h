// The battle that runs: the endless fight on the road with its stage bosses, or a match of any other kind from the
// first preparations to the way back. It knows no screen. What there is to see and to hear goes to the observer, what
// the player owns and wins to the host.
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

    // Both must outlive the manager; without them nobody fights and nobody looks.
    void SetHost(BattleHost* host);
    void SetObserver(BattleObserver* observer);
    BattleHost& GetHost() const { return *m_host; }
    BattleObserver& GetObserver() const { return *m_observer; }
    BattleContext& GetContext() { return m_context; }

    void Reset(); // no battle, nobody on the field
    void ReturnToLobby();

    // Moves the fight on by the steps that fit into the frame. What is left over waits for the next one: draw units
    // between their last two steps, by GetStepFraction.
    void Tick(double seconds, double unscaledSeconds);
    void Step();
    float GetStepFraction() const { return m_rest / BattleContext::StepSeconds; }

    // --- the stage's boss ---

    void StartStageBoss(); // from the lobby's fight only
    // Ends the fight as lost and tells whether there was one. Who gives up doesn't want the next one either.
    bool EndStageBoss(bool bGiveUp);
    // The party anew after a change of the deck. It leaves a boss alone, and tells so.
    bool RespawnParty();

    // --- matches of every other kind ---

    Task<> PrepareBattleAsync(BattleType type);
    void EndBattle(bool bGiveUp = false);
    void LeaveBattle(); // once the player has seen the result

    // --- what units report ---

    void OnUnitDie(BattleUnit& unit);    // struck down
    void OnUnitFallen(BattleUnit& unit); // and lies on the ground, or has vanished
    void AddScore(double score);

    // --- how it stands ---

    BattleType GetBattleType() const { return m_eBattleType; }
    bool IsInDungeon() const;
    BattleTeam& GetTeam(TeamSide side) { return side == TeamSide::PLAYER ? m_playerTeam : m_enemyTeam; }
    SkillExecutor& GetSkillExecutor() { return m_skillExecutor; }
    double GetBattleScore() const { return m_battleScore; } // enemies struck down, or damage done to a score boss
    double GetSleepKillCount() const { return m_sleepKillCount; }
    void SetSleepKillCount(double count) { m_sleepKillCount = count; }
    int GetDefeatedCount() const { return m_defeatedCount; } // enemies that have vanished
    float GetRemainTime() const { return m_remainTime; }
    int GetRound() const { return m_round; }                                    // of the match, from 0
    const std::vector<bool>& GetRoundResults() const { return m_roundResults; } // true: won
    bool IsBattleEnding() const { return m_bEnding; }
    bool IsTimeUp() const { return m_bEnding && m_remainTime <= 0; } // which has ended it
    bool IsOpening() const { return m_openingTime > 0; }
    bool IsBattleHeld() const { return m_bHeld || IsOpening(); }
    void SetBattleHeld(bool bHeld) { m_bHeld = bHeld; } // while a dialogue runs, everybody stands still
    std::uint64_t GetStateHash() const; // the same for two fights only when everything in them is the same
    bool IsDamageCounted() const { return m_bDamageCounted; }
    void SetDamageCounted(bool bCounted) { m_bDamageCounted = bCounted; }

private:
    // What comes next. It comes up while units move, and waits until all of them have moved.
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
    void TouchUnits();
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

    double m_rest = 0; // of the frames so far, not yet a whole step
    double m_playSeconds = 0;
    int m_playMinuteSeconds = 0;
};

} // namespace lantern
