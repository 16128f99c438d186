// A party made from the tables alone, for fights without a player.
#pragma once

#include "battle/BattleHost.h"

namespace lantern {

// Both sides of a battle read the same m_stage, which goes up by one after a won stage boss or a
// raised guild boss and never goes down.
class TableHost : public BattleHost
{
public:
    TableHost(std::vector<int> heroes, double growth, int stage);

    std::vector<PartyMember> GetParty(TeamSide side, BattleType type, int round) override;
    // Needs at least one hero in the party.
    int GetMainChar(BattleType, int) override { return m_party.front().charId; }
    StatBlock CalcStats(int charId, bool bWithBase) override;
    BattleStage GetStage(BattleType type) override;
    void EndStageBoss(bool bClear, BattleObserver& observer) override;
    void RaiseGuildBoss() override { ++m_stage; }
    bool IsAutoBoss() override { return m_bAutoBoss; }
    void SetAutoBoss(bool bAuto) { m_bAutoBoss = bAuto; }
    int GetStageNumber() const { return m_stage; }

private:
    std::vector<PartyMember> m_party;
    int m_stage;
    // Stays off until SetAutoBoss is called, as the constructor takes no value for it.
    bool m_bAutoBoss = false;
};

} // namespace lantern
