// Plays like a sensible player who does everything there is to do and spends at once what it brings. Shows how far one
// gets, and makes the parties against which stages are balanced. Buys nothing and watches no adverts.
#pragma once

#include "battle/BattleModeManager.h"
#include "battle/BattleObserver.h"
#include "battle/PlayerBattleHost.h"
#include "player/PlayerHost.h"

#include <optional>

namespace lantern {

class SimulatedPlayer : private PlayerHost, private BattleObserver
{
public:
    SimulatedPlayer(PlayerData& player, std::uint64_t seed);
    ~SimulatedPlayer() override;

    void PlayMinutes(int minutes); // on the road, with automatic bosses
    void PlayDay();                // once through all dungeons, forty minutes on the road, and the rest of the day away

    void PlayUntil(std::int64_t stage);
    double GetPower() { return m_battle.GetTeam(TeamSide::PLAYER).GetPower(); }

private:
    void RecalcStats() override { m_bChanged = true; }
    std::vector<ArenaUserCharEntry> GetTeam(std::optional<int> deck) override;
    void OnBattleEnded(const BattleResult& result) override { m_result = result; }

    void Spend();
    void CollectRewards();
    void BuyHeroesAndPets();
    void ChooseParty();
    void LevelUpParty();
    void LevelUpStats();

    void DoDungeons();
    void ClimbWhileWinning(BattleType type);
    bool Fight(BattleType type);
    void BeAway(int hours);

    PlayerData& m_player;
    PlayerHost& m_oldHost;
    PlayerBattleHost m_host;
    BattleModeManager m_battle;
    std::optional<BattleResult> m_result;
    int m_minutes = 0;
    bool m_bChanged = false; // in what the stats depend on
};

} // namespace lantern
