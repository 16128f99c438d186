// Runs the current battle: the endless fight on the road with its stage bosses, or a match of any other kind. Screens
// follow it through BattleObserver; BattleHost supplies the player's data and takes the results.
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

    // Simulates the steps that fit into the frame. The rest waits for the next frame: draw units between their last two
    // steps, by GetStepFraction.
    void Tick(double seconds, double unscaledSeconds);
    void Step();
    float GetStepFraction() const { return m_rest / BattleContext::StepSeconds; }

    // --- the stage's boss ---

    void StartStageBoss(); // from the lobby's fight only
    // Ends the fight as lost; false if there was none. `bGiveUp` also switches auto boss off.
    bool EndStageBoss(bool bGiveUp);
    // Respawns the party after a change of the deck. A fight against a stage boss is given up; true if there was one.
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
    void SetBattleHeld(bool bHeld) { m_bHeld = bHeld; } // pauses all units during a dialogue
    std::uint64_t GetStateHash() const; // the same for two fights only when everything in them is the same
    bool IsDamageCounted() const { return m_bDamageCounted; }
    void SetDamageCounted(bool bCounted) { m_bDamageCounted = bCounted; }

private:
    // Set while units move, handled after all of them have moved.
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

    double m_rest = 0; // seconds that don't fill a step yet
    double m_playSeconds = 0;
    int m_playMinuteSeconds = 0;
};

} // namespace lantern
