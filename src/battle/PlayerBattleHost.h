// Implements BattleHost with the player's records.
#pragma once

#include "battle/BattleHost.h"
#include "battle/PlayerMatch.h"

namespace lantern {

class Deck;
struct StageRewards;

// Calls about the course of a match go to one PlayerMatch member, which remembers between calls
// the day on which round 0 began. One host therefore has to serve a match from its first round to
// its end; a new one in between would start with day 0.
class PlayerBattleHost : public BattleHost
{
public:
    explicit PlayerBattleHost(PlayerData& player) : m_player(player) {}

    std::vector<PartyMember> GetParty(TeamSide side, BattleType type, int round) override;
    int GetMainChar(BattleType type, int round) override;
    int GetPetId(TeamSide side, BattleType type) override;
    StatBlock CalcStats(int charId) override;
    BattleStage GetStage(BattleType type) override;
    bool AreEnemiesDisabled() override;

    void CountEvent(BattleEvent event) override;
    void RewardKill(BattleType type, BattleObserver& observer) override;
    bool IsAutoBoss() override;
    void StopAutoBoss() override;
    void BeginStageBoss() override;
    void EndStageBoss(bool bClear, BattleObserver& observer) override;

    Task<> BeginRoundAsync(BattleType type, int round) override { return m_match.BeginRoundAsync(type, round); }
    Task<BattleResult> EndMatchAsync(BattleOutcome outcome) override;
    void LeaveMatch(const BattleOutcome& outcome) override { m_match.Leave(outcome); }
    void AdvanceGuildBoss() override { m_match.AdvanceGuildBoss(); }

private:
    const Deck& GetDeck(BattleType type, int round) const;
    std::vector<PartyMember> GetOpponents(BattleType type, int round);
    void GrantRewards(const StageRewards& rewards, BattleObserver& observer);

    // Must stay above m_match: members are initialized in the order of declaration, and m_match
    // takes this reference in its initializer. The host doesn't own the player, who has to outlive
    // it.
    PlayerData& m_player;
    PlayerMatch m_match{m_player};
};

} // namespace lantern
