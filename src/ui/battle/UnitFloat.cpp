#include "ui/battle/UnitFloat.h"

#include "battle/BattleUnit.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
constexpr float FigureWidth = 150; // seen in part it still counts
constexpr float SideColumn = 110;  // where the lobby has its buttons
} // namespace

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
    Vec2 place = BattleDisplay::Instance().FindPlace(*m_unit, m_height);
    const float edge = Window::Get().GetView().size.x / 2;
    const bool bSeen = std::abs(place.x) < edge + FigureWidth;
    place += m_offset;
    if (const float room = edge - SideColumn - m_width / 2 * GetObject().GetScale().x; bSeen && room > 0)
        place.x = std::clamp(place.x, -room, room);
    GetObject().SetPosition(place);
}

void UnitFloat::OnLateUpdate()
{
    m_time += static_cast<float>(Clock::Get().GetDelta());
    if (!m_unit || !m_unit->IsOnField() || !Move(m_time))
        return ObjectManager::Instance().UnLoadObject(&GetObject());
    Place();
}

} // namespace lantern
