#include "ui/battle/FieldMapping.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleTypeInfo.h"
#include "ui/battle/GroundBounds.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
constexpr float DungeonDepth = 1.7f;
// In dungeons, all units are drawn within this distance of the line between the parties, or of the boss.
constexpr float DuelReach = 4.4f;
constexpr float BossReach = 6.2f;
constexpr float EasingSeconds = 0.3f;
constexpr float AfterFightFactor = 0.3f; // slower, after the fight

// The result approaches `limit` and never exceeds it; distances up to half of it don't change.
float Compress(float distance, float limit)
{
    const float linear = limit / 2;
    const float rest = std::abs(distance) - linear;
    return rest <= 0 ? distance : std::copysign(limit - linear * std::exp(-rest / linear), distance);
}
} // namespace

void FieldMapping::Update(BattleModeManager& battle, float seconds, bool bJump)
{
    const BattleType type = battle.GetBattleType();
    const bool bDuel = GetBattleTypeInfo(type).HasHeroEnemies();
    m_bWaiting = bDuel && std::ranges::none_of(battle.GetTeam(TeamSide::ENEMY), [type](const BattleUnit& unit) {
                     return unit.GetCharId() > 0 && unit.GetBattleType() == type;
                 });
    GroundBounds party;
    for (const BattleUnit& unit : battle.GetTeam(TeamSide::PLAYER))
        if (unit.IsFighting())
            party.Add(unit.GetPosition());
    if (party.IsEmpty())
        return;
    GroundBounds enemies; // opponents or bosses
    for (const BattleUnit& unit : battle.GetTeam(TeamSide::ENEMY))
        if (unit.IsFighting() && (bDuel || unit.GetKind() != UnitKind::CHAR))
            enemies.Add(unit.GetPosition());
    if (m_bWaiting)
        enemies = party.Mirror(0);

    const float share = bJump ? 1 : 1 - std::exp(-seconds / EasingSeconds);
    const bool bDungeon = battle.IsInDungeon();
    if (bDungeon && enemies.IsEmpty() && share < 1 && (bDuel || m_hunt < 0.5f)) { // the party has won
        m_scale += (Vec3{1, 1, 1} - m_scale) * (share * AfterFightFactor);
        return;
    }
    const bool bHunt = enemies.IsEmpty() && type != BattleType::LOBBY_STAGE_BOSS;
    Vec3 middle = party.Middle();
    Vec3 scale{1, 1, 1};
    if (bDungeon && !bHunt) {
        const float enemiesMiddle = enemies.Middle().x;
        middle = {bDuel ? (middle.x + enemiesMiddle) / 2 : enemiesMiddle, 0, 0};
        const float farthest =
            std::max(middle.x - std::min(party.min.x, enemies.min.x), std::max(party.max.x, enemies.max.x) - middle.x);
        scale = {std::min(1.0f, (bDuel ? DuelReach : BossReach) / std::max(farthest, 0.1f)), 1, DungeonDepth};
    }
    m_middle += (middle - m_middle) * share;
    m_scale += (scale - m_scale) * share;
    m_hunt += ((bHunt ? 1.0f : 0.0f) - m_hunt) * share;
}

Vec3 FieldMapping::Map(const Vec3& position) const
{
    const Vec3 scaled = (position - m_middle) * m_scale;
    const Vec3 compressed{Compress(scaled.x, HuntLimit.x), 0, Compress(scaled.z, HuntLimit.y)};
    return m_middle + scaled + (compressed - scaled) * m_hunt;
}

} // namespace lantern
