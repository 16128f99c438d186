// Simulates one battle without a window, as fast as possible.
#pragma once

#include "battle/BattleModeManager.h"
#include "battle/BattleObserver.h"
#include "core/GoodsTypes.h"

#include <map>
#include <optional>

namespace lantern {

class Fight : private BattleObserver
{
public:
    Fight(BattleHost& host, std::uint64_t seed);

    // Runs until the battle ends, or for `seconds`. The lobby's battle is endless.
    void Run(BattleType type, double seconds);

    BattleModeManager& GetBattle() { return m_battle; }
    const std::optional<BattleResult>& GetResult() const { return m_result; }
    double GetSeconds() const { return m_steps * double(BattleContext::StepSeconds); }
    const std::map<GoodsType, double>& GetRewards() const { return m_rewards; } // granted during the battle
    bool IsWon() const { return m_result ? m_result->outcome.bWin : m_bossWon.value_or(false); }
    bool IsOver() const { return m_result || m_bossWon; }

private:
    void OnReward(GoodsType goods, double amount) override { m_rewards[goods] += amount; }
    void OnBattleEnded(const BattleResult& result) override { m_result = result; }
    void OnStageBossEnded(bool bClear) override { m_bossWon = bClear; }
    void TapRandomEnemy();
    bool HitsFriend(const BattleContext::Ray& tap);

    BattleModeManager m_battle;
    Random m_tapRandom;
    std::int64_t m_steps = 0;
    std::optional<BattleResult> m_result;
    std::map<GoodsType, double> m_rewards;
    std::optional<bool> m_bossWon;
};

} // namespace lantern
