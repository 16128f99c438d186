/*
 * Runs a battle step by step in a plain loop, with time counted in steps instead of read from a
 * clock. The battle reports rewards and its end through the observer methods, which fill the
 * fields that IsOver and the other getters read. In the touch dungeon, Run also taps enemies at a
 * fixed interval.
 */
#include "Fight.h"

#include "core/constants/Party.h"

#include <algorithm>

namespace lantern {

namespace {
constexpr int StepsBetweenTaps = 15;
}

// Taps draw from their own random numbers, so that choosing them doesn't shift the battle's
// sequence.
Fight::Fight(BattleHost& host, std::uint64_t seed) : m_battle(seed), m_tapRandom(seed)
{
    m_battle.SetHost(&host);
    m_battle.SetObserver(this);
}

void Fight::Run(BattleType type, double seconds)
{
    if (type <= BattleType::LOBBY_STAGE_BOSS)
        m_battle.ReturnToLobby();
    else
        m_battle.PrepareBattleAsync(type).Forget();
    if (type == BattleType::LOBBY_STAGE_BOSS)
        m_battle.StartStageBoss();

    while (!IsOver() && GetSeconds() < seconds) {
        if (type == BattleType::TOUCH_DUNGEON && m_steps % StepsBetweenTaps == 0)
            TapRandomEnemy();
        m_battle.Step();
        ++m_steps;
    }
}

// Like a careful player, avoids taps that would also hit a friend, which would end the battle.
void Fight::TapRandomEnemy()
{
    std::vector<BattleContext::Ray> taps;
    for (const BattleUnit& unit : m_battle.GetTeam(TeamSide::ENEMY)) {
        // A ray from the camera's direction to the middle of the unit.
        const Vec3 middle = unit.GetPosition() + Vec3{0, 0.5f, 0.5f} * unit.GetScale();
        // Starts 10 up and 10 back from the middle, so the direction (0, -1, 1) leads exactly
        // through it.
        const BattleContext::Ray tap{middle + Vec3{0, 10, -10}, {0, -1, 1}};
        if (unit.IsFighting() && !HitsFriend(tap))
            taps.push_back(tap);
    }
    if (!taps.empty())
        m_battle.GetContext().touch = taps[m_tapRandom.NextInt(0, static_cast<int>(taps.size()))];
}

bool Fight::HitsFriend(const BattleContext::Ray& tap)
{
    // Friends stand in the enemy team too, and only their character id tells them apart.
    return std::ranges::any_of(m_battle.GetTeam(TeamSide::ENEMY), [&tap](const BattleUnit& unit) {
        return unit.IsFighting() && unit.GetCharId() == GameConstants::StartCharacterIds[4] && unit.IsTouchedBy(tap);
    });
}

} // namespace lantern
