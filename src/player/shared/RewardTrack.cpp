#include "player/shared/RewardTrack.h"

#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"

namespace lantern {

void RewardTrack::Reset()
{
    m_damageMax = 0;
    m_damageTarget = m_rules.firstTarget;
    m_index = 0;
}

void RewardTrack::LevelUp()
{
    ++m_index;
    m_damageTarget = GetNextTarget(m_damageTarget);
}

bool RewardTrack::Claim()
{
    if (!CanLevelUp())
        return false;
    LevelUp();
    Player().Profile().AddGoods(m_rules.goods, m_rules.reward);
    Host().ScheduleSave(SaveKind::DUNGEON);
    Host().RefreshDots();
    return true;
}

bool RewardTrack::HasNotice() const
{
    return Player().Profile().GetStageBest() >= m_rules.unlockStage && m_damageMax > 0 && CanLevelUp();
}

void RewardTrack::VisitFields(DocumentFields& fields)
{
    fields.Required("DamageMax", m_damageMax);
    fields.Required("DamageTarget", m_damageTarget);
    fields.Required("Index", m_index);
}

} // namespace lantern
