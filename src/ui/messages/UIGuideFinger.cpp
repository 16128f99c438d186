#include "ui/messages/UIGuideFinger.h"

#include "engine/device/Clock.h"
#include "engine/ui/Joystick.h"
#include "engine/ui/PointerInput.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenClasses.h"

#include <cmath>

namespace lantern {

LANTERN_SCREEN(UIGuideFinger);

namespace {
constexpr double VisibleSeconds = 2.8;
constexpr double TapSeconds = 0.7;
constexpr float FingerX = 19; // its tip is in the middle
} // namespace

void UIGuideFinger::Reset(const SceneObject& target)
{
    m_target = target;
    m_time = VisibleSeconds;
    const bool bStick = target.GetComponent<Joystick>();
    SetShown("Stick", bStick);
    SetShown("Image/Taps", !bStick);
    OnUpdate();
}

// Every frame, since the target may still move with the opening animation of its screen.
void UIGuideFinger::OnUpdate()
{
    const auto* stick = m_target ? m_target->GetComponent<Joystick>() : nullptr;
    m_time -= Clock::Get().GetDelta();
    if (stick && m_time <= 0)
        m_time += VisibleSeconds;
    const bool bPushed = stick && stick->GetDirection() != Vec2{};
    if (m_time <= 0 || bPushed || !m_target || !m_target->IsActive())
        return ObjectManager::Instance().UnLoadObject(&GetObject());
    const Vec2 position = m_target->GetTransform().Apply(m_target->GetBox().Middle());
    const auto beat = static_cast<float>(std::sin(m_time / TapSeconds * 3.14159265));
    const float push = stick ? Find("Stick").GetSize().x / 2 * beat : 0;
    Find("Stick/Handle").SetX(push);
    Find("Image").SetX(FingerX + push);
    GetObject().SetCanvasPosition(position);
    GetObject().SetScale(stick ? 1 : 1.15f - 0.2f * std::abs(beat));
    GetObject().SetOpacity(IsTargetReachable(position) ? 1 : 0);
}

// Whether a tap there reaches the target, one of its children or one of its parents.
bool UIGuideFinger::IsTargetReachable(Vec2 position) const
{
    const SceneObject* reached = PointerInput::FindTarget(position);
    return reached && (reached->IsWithin(*m_target) || m_target->IsWithin(*reached));
}

} // namespace lantern
