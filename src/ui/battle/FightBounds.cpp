#include "ui/battle/FightBounds.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "engine/scene3d/Drawable3D.h"
#include "ui/battle/FieldMapping.h"
#include "ui/battle/FighterSpacing.h"
#include "ui/battle/GroundBounds.h"

#include <algorithm>
#include <cmath>

namespace lantern {

void FightBounds::Update(BattleModeManager& battle, const FieldMapping& mapping, std::span<const DrawnFighter> fighters)
{
    constexpr float nearby = 10; // from the middle of the party
    GroundBounds party;
    for (const DrawnFighter& fighter : fighters)
        if (fighter.side == TeamSide::PLAYER)
            party.Add(fighter.position, fighter.size.x);
    if (party.IsEmpty())
        return;
    m_partyMiddle = party.Middle();
    m_partyWidth = party.max.x - party.min.x;

    GroundBounds fight = party;
    const bool bDuel = GetBattleTypeInfo(battle.GetBattleType()).HasHeroEnemies();
    bool bFramed = bDuel;
    float enemyDirection = 0;
    float height = 0;
    for (const DrawnFighter& fighter : fighters)
        if (fighter.side == TeamSide::ENEMY && fighter.bFights &&
            (bDuel || (fighter.position - m_partyMiddle).Length() < nearby)) {
            fight.Add(fighter.position, fighter.size.x);
            enemyDirection += fighter.position.x - m_partyMiddle.x;
            height = std::max(height, fighter.size.y);
            bFramed = bFramed || fighter.bBoss;
        }
    if (mapping.IsWaitingForOpponents()) {
        const GroundBounds opponents = party.Mirror(mapping.GetMiddle().x);
        fight.Add(opponents.min);
        fight.Add(opponents.max);
    }
    if (battle.GetBattleType() == BattleType::LOBBY_STAGE_BOSS && !bFramed) { // the boss will land in the middle
        fight.Add({}, FighterSpacing::MaxBossSize.x);
        enemyDirection = -m_partyMiddle.x;
        height = FighterSpacing::MaxBossSize.y;
        bFramed = true;
    }
    m_fightMiddle = fight.Middle();
    m_fightSize =
        bFramed ? Vec2{fight.max.x - fight.min.x, (fight.max.z - fight.min.z) * GroundForeshortening + height} : Vec2();
    if (std::abs(enemyDirection) > 1)
        m_enemySide = enemyDirection < 0 ? -1.0f : 1.0f;
}

} // namespace lantern
