#include "ui/battle/UnitFloat.h"

#include "battle/BattleUnit.h"
#include "engine/device/Clock.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/ObjectManager.h"

namespace lantern {

void UnitFloat::FollowUnit(const BattleUnit& unit, float height)
{
    m_unit = &unit;
    m_height = height;
    m_time = 0;
    m_offset = {};
    Move(0);
    Place();
}

void UnitFloat::Place()
{
    GetObject().SetPosition(BattleDisplay::Instance().FindPlace(*m_unit, m_height) + m_offset);
}

void UnitFloat::OnLateUpdate()
{
    m_time += static_cast<float>(Clock::Get().GetDelta());
    if (!m_unit || !m_unit->IsOnField() || !Move(m_time))
        return ObjectManager::Instance().UnLoadObject(&GetObject());
    Place();
}

} // namespace lantern
