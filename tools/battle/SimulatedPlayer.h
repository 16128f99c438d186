// A bot for balancing: plays all daily activities and spends the rewards at once, without purchases and adverts. It
// shows how fast players progress, and with which parties they reach a stage.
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

    void PlayMinutes(int minutes); // in the lobby, with auto boss
    void PlayDay();                // all dungeons once, forty minutes in the lobby, and the rest of the day offline

    void PlayUntil(std::int64_t stage);
    double GetPower() { return m_battle.GetTeam(TeamSide::PLAYER).GetPower(); }

private:
    void RecalcStats() override { m_bStatsChanged = true; }
    std::vector<ArenaUserCharEntry> GetTeam(std::optional<int> deck) override;
    void OnBattleEnded(const BattleResult& result) override { m_result = result; }

    void SpendGoods();
    void CollectRewards();
    void SummonHeroesAndPets();
    void ChooseParty();
    void LevelUpParty();
    void LevelUpStats();

    void PlayDungeons();
    void PlayStageLadder(BattleType type);
    bool Fight(BattleType type);
    void BeOffline(int hours);

    PlayerData& m_player;
    PlayerHost& m_oldHost;
    PlayerBattleHost m_host;
    BattleModeManager m_battle;
    std::optional<BattleResult> m_result;
    int m_minutes = 0;
    bool m_bStatsChanged = false;
};

} // namespace lantern
