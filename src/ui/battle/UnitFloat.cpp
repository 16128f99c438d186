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
constexpr float TopPanels = 395;   // the bar of a boss, and what acts on it
constexpr float HighestLift = 300; // further up nobody knows whose it is
} // namespace

void UnitFloat::FollowUnit(const BattleUnit& unit, float height)
{
    m_unit = &unit;
    m_height = height;
    m_time = 0;
    m_offset = {};
    Move(0);
    RiseAboveOthers();
}

void UnitFloat::RiseAboveOthers()
{
    m_lift = 0;
    Place();
    for (const UnitFloat* below = FindBelow(); below && m_lift < HighestLift; below = FindBelow()) {
        const float distance = GetObject().GetPosition().y - below->GetObject().GetPosition().y;
        m_lift += (m_extent.y + below->m_extent.y) / 2 - distance;
        Place();
    }
    if (FindBelow())
        m_unit = nullptr; // there is no room for it
}

const UnitFloat* UnitFloat::FindBelow() const
{
    for (const auto& layer : GetObject().GetParent()->GetParent()->GetChildren())
        for (const auto& object : layer->GetChildren()) {
            const auto* other = object->GetComponent<UnitFloat>();
            if (!other || other == this)
                continue;
            const Vec3 way = GetObject().GetPosition() - object->GetPosition();
            const Vec2 room = (m_extent + other->m_extent) * 0.5f;
            if (std::abs(way.x) < room.x && std::abs(way.y) < room.y - 1)
                return other;
        }
    return nullptr;
}

void UnitFloat::Place()
{
    const Vec2 canvas = Window::Get().GetView().size;
    const float edge = canvas.x / 2;
    Vec2 place = BattleDisplay::Instance().FindPlace(*m_unit, m_height);
    const bool bSeen = std::abs(place.x) < edge + FigureWidth;
    place += m_offset;
    // What stands above others doesn't rise before the panels.
    place.y = std::min(place.y + m_lift, std::max(place.y, canvas.y / 2 - TopPanels - m_extent.y / 2));
    if (const float room = edge - SideColumn - m_extent.x / 2 * GetObject().GetScale().x; bSeen && room > 0)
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
