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
constexpr float ModelWidth = 150;  // a unit at the edge counts as visible
constexpr float SideColumn = 165;  // of the lobby's buttons
constexpr float TopPanels = 395;   // of the boss's HP bar and buffs
constexpr float TopBar = 150;      // if a screen covers the lower half
constexpr float UnderPanels = 130; // free space below them, for texts that have to move up
constexpr float MaxLift = 300;     // higher texts can't be matched to their unit
constexpr float TimeStep = 0.1f;   // seconds between two checks along its path

// How far `one` has to rise to clear `other`; 0 if they don't overlap.
float FindOverlap(const Box& one, const Box& other)
{
    const Vec2 delta = one.Middle() - other.Middle();
    const Vec2 room = (one.size + other.size) * 0.5f;
    return std::abs(delta.x) < room.x && std::abs(delta.y) < room.y - 1 ? room.y - delta.y : 0;
}
} // namespace

void FloatingText::FollowUnit(const BattleUnit& unit, float height, float seconds)
{
    m_unit = &unit;
    m_height = height;
    m_time = 0;
    m_seconds = seconds;
    FindFreePosition();
}

void FloatingText::FindFreePosition()
{
    m_lift = 0;
    UpdatePosition();
    for (float missing = FindMissingLift(); missing > 0 && m_lift < MaxLift; missing = FindMissingLift()) {
        m_lift += missing;
        UpdatePosition();
    }
    if (m_basePosition.y > FindTop() || FindMissingLift() > 0)
        m_unit = nullptr; // no room
}

// How far it has to rise to clear the first face or text that it would cover.
float FloatingText::FindMissingLift() const
{
    const std::vector<Box> faces = BattleDisplay::Instance().GetFaces();
    for (float time = TimeStep / 2; time < m_seconds; time += TimeStep) {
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
    const Animation animation = GetAnimation(time);
    const Vec2 size = m_size * animation.scale;
    Vec2 middle = m_basePosition + animation.offset;
    const float edge = Window::Get().GetView().size.x / 2;
    const bool bVisible = std::abs(m_basePosition.x) < edge + ModelWidth;
    if (const float room = edge - SideColumn - size.x / 2; bVisible && room > 0)
        middle.x = std::clamp(middle.x, -room, room);
    return {middle - size * 0.5f, size};
}

float FloatingText::FindTop() const
{
    const float panels = BattleDisplay::Instance().GetCamera().IsTilted() ? TopBar : TopPanels;
    return Window::Get().GetView().size.y / 2 - panels - m_size.y / 2;
}

void FloatingText::UpdatePosition()
{
    m_basePosition = BattleDisplay::Instance().GetCanvasPosition(*m_unit, m_height);
    m_basePosition.y = std::min(m_basePosition.y, FindTop() - UnderPanels) + m_lift;
    const Animation animation = GetAnimation(m_time);
    GetObject().SetPosition(FindBox(m_time).Middle());
    GetObject().SetScale(animation.scale);
    GetObject().SetOpacity(animation.opacity);
}

void FloatingText::OnLateUpdate()
{
    m_time += static_cast<float>(Clock::Get().GetDelta());
    if (!m_unit || !m_unit->IsSpawned() || m_time >= m_seconds)
        return ObjectManager::Instance().UnLoadObject(&GetObject());
    UpdatePosition();
}

} // namespace lantern
