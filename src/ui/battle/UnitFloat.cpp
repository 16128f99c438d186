#include "ui/battle/UnitFloat.h"

#include "battle/BattleUnit.h"
#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "ui/battle/BattleCamera.h"
#include "ui/battle/BattleDisplay.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <cmath>

namespace lantern {

namespace {
constexpr float FigureWidth = 150; // seen in part it still counts
constexpr float SideColumn = 110;  // where the lobby has its buttons
constexpr float TopPanels = 395;   // the bar of a boss, and what acts on it
constexpr float TopBar = 150;      // what is left of them above a screen that covers the lower half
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
    for (float missing = FindMissingLift(); missing > 0 && m_lift < HighestLift; missing = FindMissingLift()) {
        m_lift += missing;
        Place();
    }
    if (FindMissingLift() > 0)
        m_unit = nullptr; // there is no room for it
}

// Above the first one that it covers, now or later: whoever begins in one place goes the same way.
float UnitFloat::FindMissingLift() const
{
    for (const auto& layer : GetObject().GetParent()->GetParent()->GetChildren())
        for (const auto& object : layer->GetChildren()) {
            const auto* other = object->GetComponent<UnitFloat>();
            if (!other || other == this)
                continue;
            const Vec2 room = (m_extent + other->m_extent) * 0.5f;
            for (const Vec2 way : {m_place - other->m_place, m_place + m_offset - other->m_place - other->m_offset})
                if (std::abs(way.x) < room.x && std::abs(way.y) < room.y - 1)
                    return room.y - way.y;
        }
    return 0;
}

void UnitFloat::Place()
{
    const BattleDisplay& display = BattleDisplay::Instance();
    const Vec2 canvas = Window::Get().GetView().size;
    const float edge = canvas.x / 2;
    const float top = canvas.y / 2 - (display.GetCamera().IsTilted() ? TopBar : TopPanels) - m_extent.y / 2;
    Vec2 place = display.FindPlace(*m_unit, m_height);
    const bool bSeen = std::abs(place.x) < edge + FigureWidth;
    place.y += m_lift;
    m_place = {place.x, std::min(place.y, top)};
    place = m_place + m_offset;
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
