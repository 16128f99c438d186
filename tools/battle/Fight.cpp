#include "Fight.h"

#include "core/constants/Party.h"

#include <algorithm>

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

// Like a careful player, avoids touches that would also hit a friend among the enemies, which would end the fight.
void Fight::TouchAnyEnemy()
{
    std::vector<BattleContext::Ray> touches;
    for (const BattleUnit& unit : m_battle.GetTeam(TeamSide::ENEMY)) {
        // From above and in front, at the middle of the figure.
        const Vec3 middle = unit.GetPosition() + Vec3{0, 0.5f, 0.5f} * unit.GetScale();
        const BattleContext::Ray touch{middle + Vec3{0, 10, -10}, {0, -1, 1}};
        if (unit.IsFighting() && !TouchesFriend(touch))
            touches.push_back(touch);
    }
    if (!touches.empty())
        m_battle.GetContext().touch = touches[m_finger.NextInt(0, static_cast<int>(touches.size()))];
}

bool Fight::TouchesFriend(const BattleContext::Ray& touch)
{
    return std::ranges::any_of(m_battle.GetTeam(TeamSide::ENEMY), [&touch](const BattleUnit& unit) {
        return unit.IsFighting() && unit.GetCharId() == GameConstants::StartCharacterIds[4] && unit.IsTouchedBy(touch);
    });
}

} // namespace lantern
