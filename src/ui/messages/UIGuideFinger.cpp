#include "ui/messages/UIGuideFinger.h"

#include "engine/device/Clock.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIGuideFinger);

namespace {
constexpr double ShowSeconds = 2.8;
} // namespace

void UIGuideFinger::Reset(const SceneObject& target)
{
    m_time = ShowSeconds;
    GetObject().SetCanvasPosition(target.GetCanvasPosition());
}

void UIGuideFinger::OnUpdate()
{
    m_time -= Clock::Get().GetDelta();
    if (m_time <= 0)
        ObjectManager::Instance().UnLoadObject(&GetObject());
}

} // namespace lantern
