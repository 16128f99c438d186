#include "engine/ui/Slider.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerInput.h"

#include <algorithm>
#include <cmath>

namespace lantern {

void Slider::OnCreate()
{
    if (const SceneObject* fill = GetObject().Find("Fill"))
        m_fill = fill->GetComponent<Image>();
    m_knob = GetObject().Find("Knob");
    Show();
}

void Slider::SetValue(float value)
{
    value = std::clamp(value, 0.0f, 1.0f);
    if (value == m_value)
        return;
    m_value = value;
    Show();
    if (const auto handler = m_change)
        handler(value);
}

void Slider::SetFromPosition(Vec2 position)
{
    const Box box = GetObject().GetBox();
    const Vec2 local = GetObject().GetTransform().Inverse().Apply(position);
    SetValue((local.x - box.corner.x) / box.size.x);
}

bool Slider::ClaimsDrag(Vec2 delta)
{
    return std::abs(delta.x) > PointerInput::DragThreshold && std::abs(delta.x) > std::abs(delta.y);
}

void Slider::Show()
{
    if (m_fill)
        m_fill->SetFill(m_value);
    if (!m_knob)
        return;
    m_knob->SetAnchors({m_value, 0.5f}, {m_value, 0.5f});
}

} // namespace lantern
