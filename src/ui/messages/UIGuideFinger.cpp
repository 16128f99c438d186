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
constexpr double ShowSeconds = 2.8;
constexpr double TapSeconds = 0.7;
constexpr float PushWidth = 160;
} // namespace

void UIGuideFinger::Reset(const SceneObject& target)
{
    m_target = target;
    m_time = ShowSeconds;
    m_bTouched = false;
    OnUpdate();
}

// Who has never walked is shown how until he touches the screen. The target may still be on its way, with the screen
// that has just opened.
void UIGuideFinger::OnUpdate()
{
    const bool bStick = m_target && m_target->GetComponent<Joystick>(); // one pushes it aside
    m_time -= Clock::Get().GetDelta();
    m_bTouched |= PointerInput::Get().GetTouch().has_value();
    if (bStick && !m_bTouched && m_time <= 0)
        m_time += ShowSeconds;
    if (m_time <= 0 || !m_target || !m_target->IsActive())
        return ObjectManager::Instance().UnLoadObject(&GetObject());
    const Vec2 place = m_target->GetTransform().Apply(m_target->GetBox().Middle());
    const auto beat = static_cast<float>(std::sin(m_time / TapSeconds * 3.14159265));
    GetObject().SetCanvasPosition(bStick ? place + Vec2{PushWidth * beat, 0} : place);
    GetObject().SetScale(bStick ? 1 : 1.15f - 0.2f * std::abs(beat));
}

} // namespace lantern
