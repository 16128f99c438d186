#include "engine/ui/Button.h"

#include "engine/scene/SceneObject.h"

namespace lantern {

namespace {

// By value, because a handler may replace itself.
template <class Handler, class... Arguments>
void Call(Handler handler, Arguments... arguments)
{
    if (handler)
        handler(arguments...);
}

} // namespace

Box Button::GetHitBox() const
{
    Box box = PointerTarget::GetHitBox();
    box.corner = box.corner - Vec2{m_hitMargins.left, m_hitMargins.bottom};
    box.size = box.size + Vec2{m_hitMargins.left + m_hitMargins.right, m_hitMargins.top + m_hitMargins.bottom};
    return box;
}

void Button::OnPress(Vec2)
{
    m_pressed.Show(GetObject(), true);
    Call(m_press, m_number);
}

void Button::OnRelease(Vec2)
{
    m_pressed.Show(GetObject(), false);
    Call(m_release);
}

void Button::OnClick()
{
    Call(m_click);
}

void Button::OnLeave()
{
    Call(m_leave);
}

void Button::OnCancel()
{
    m_pressed.Show(GetObject(), false);
    Call(m_cancel);
}

} // namespace lantern
