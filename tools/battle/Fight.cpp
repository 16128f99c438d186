#include "Fight.h"

namespace lantern {

namespace {
constexpr int StepsBetweenTouches = 15;
}

Fight::Fight(BattleHost& host, std::uint64_t seed) : m_battle(seed), m_finger(seed)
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
        if (type == BattleType::TOUCH_DUNGEON && m_steps % StepsBetweenTouches == 0)
            TouchAnyEnemy();
        m_battle.Step();
        ++m_steps;
    }
}

// What a player does who never looks twice.
void Fight::TouchAnyEnemy()
{
    std::vector<const BattleUnit*> enemies;
    for (const BattleUnit& unit : m_battle.GetTeam(TeamSide::ENEMY))
        if (unit.IsFighting())
            enemies.push_back(&unit);
    if (enemies.empty())
        return;
    const BattleUnit& unit = *enemies[m_finger.NextInt(0, static_cast<int>(enemies.size()))];
    // From above and in front, at the middle of the figure.
    const Vec3 middle = unit.GetPosition() + Vec3{0, 0.5f, 0.5f} * unit.GetScale();
    m_battle.GetContext().touch = BattleContext::Ray{middle + Vec3{0, 10, -10}, {0, -1, 1}};
}

} // namespace lantern
