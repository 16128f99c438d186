#include "ui/battle/FloatingText.h"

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
constexpr float SideColumn = 165;  // where the lobby has its buttons and their words
constexpr float TopPanels = 395;   // the bar of a boss, and what acts on it
constexpr float TopBar = 150;      // what is left of them above a screen that covers the lower half
constexpr float UnderPanels = 130; // free space below them, for texts that have to move up
constexpr float HighestLift = 300; // higher texts can't be matched to their unit
constexpr float LookAhead = 0.1f;  // seconds from one look at its way to the next

// How far `one` has to rise to clear `other`; 0 if they don't overlap.
float FindOverlap(const Box& one, const Box& other)
{
    const Vec2 way = one.Middle() - other.Middle();
    const Vec2 room = (one.size + other.size) * 0.5f;
    return std::abs(way.x) < room.x && std::abs(way.y) < room.y - 1 ? room.y - way.y : 0;
}
} // namespace

void FloatingText::FollowUnit(const BattleUnit& unit, float height, float seconds)
{
    m_unit = &unit;
    m_height = height;
    m_time = 0;
    m_seconds = seconds;
    FindWay();
}

void FloatingText::FindWay()
{
    m_lift = 0;
    Place();
    for (float missing = FindMissingLift(); missing > 0 && m_lift < HighestLift; missing = FindMissingLift()) {
        m_lift += missing;
        Place();
    }
    if (m_place.y > FindTop() || FindMissingLift() > 0)
        m_unit = nullptr; // there is no room for it
}

// How far it has to rise to clear the first face or text that it would cross.
float FloatingText::FindMissingLift() const
{
    const std::vector<Box> faces = BattleDisplay::Instance().FindFaces();
    for (float time = LookAhead / 2; time < m_seconds; time += LookAhead) {
        const Box box = FindBox(time);
        for (const Box& face : faces)
            if (const float lift = FindOverlap(box, face); lift > 0)
                return lift;
        for (const auto& layer : GetObject().GetParent()->GetParent()->GetChildren())
            for (const auto& object : layer->GetChildren()) {
                const auto* other = object->GetComponent<FloatingText>();
                if (!other || other == this || other->m_time + time >= other->m_seconds)
                    continue;
                if (const float lift = FindOverlap(box, other->FindBox(other->m_time + time)); lift > 0)
                    return lift;
            }
    }
    return 0;
}

// The area that it covers at that time, if its unit stands still.
Box FloatingText::FindBox(float time) const
{
    const Moment moment = FindMoment(time);
    const Vec2 size = m_extent * moment.scale;
    Vec2 middle = m_place + moment.offset;
    const float edge = Window::Get().GetView().size.x / 2;
    const bool bSeen = std::abs(m_place.x) < edge + FigureWidth;
    if (const float room = edge - SideColumn - size.x / 2; bSeen && room > 0)
        middle.x = std::clamp(middle.x, -room, room);
    return {middle - size * 0.5f, size};
}

float FloatingText::FindTop() const
{
    const float panels = BattleDisplay::Instance().GetCamera().IsTilted() ? TopBar : TopPanels;
    return Window::Get().GetView().size.y / 2 - panels - m_extent.y / 2;
}

void FloatingText::Place()
{
    m_place = BattleDisplay::Instance().FindPlace(*m_unit, m_height);
    m_place.y = std::min(m_place.y, FindTop() - UnderPanels) + m_lift;
    const Moment moment = FindMoment(m_time);
    GetObject().SetPosition(FindBox(m_time).Middle());
    GetObject().SetScale(moment.scale);
    GetObject().SetOpacity(moment.opacity);
}

void FloatingText::OnLateUpdate()
{
    m_time += static_cast<float>(Clock::Get().GetDelta());
    if (!m_unit || !m_unit->IsSpawned() || m_time >= m_seconds)
        return ObjectManager::Instance().UnLoadObject(&GetObject());
    Place();
}

} // namespace lantern
