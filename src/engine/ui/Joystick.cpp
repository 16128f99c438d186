#include "engine/ui/Joystick.h"

#include "engine/scene/SceneObject.h"

namespace lantern {

void Joystick::OnCreate()
{
    m_background = GetObject().Find("Background");
    m_handle = GetObject().Find("Background/Handle");
    Reset();
}

void Joystick::OnPress(Vec2 position)
{
    if (!m_background)
        return;
    m_background->SetActive(true);
    m_background->SetCanvasPosition(position);
}

void Joystick::OnDrag(Vec2 position)
{
    if (!m_background)
        return;
    const Vec2 local = m_background->GetTransform().Inverse().Apply(position);
    const float radius = m_background->GetSize().x / 2;
    m_direction = local * (1 / std::max(radius, local.Length()));
    if (m_handle)
        m_handle->SetPosition(m_direction * radius);
}

void Joystick::Reset()
{
    m_direction = {};
    if (m_background)
        m_background->SetActive(false);
    if (m_handle)
        m_handle->SetPosition(Vec2{});
}

} // namespace lantern
