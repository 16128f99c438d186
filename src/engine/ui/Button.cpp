#include "engine/ui/Button.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

namespace lantern {

namespace {

// On a copy, since a handler may put another one in its place.
template <class Handler, class... Arguments>
void Call(Handler handler, Arguments... arguments)
{
    if (handler)
        handler(arguments...);
}

} // namespace

void Button::OnPress(Vec2)
{
    ShowPressed(true);
    Call(m_press, m_number);
}

void Button::OnRelease(Vec2)
{
    ShowPressed(false);
    Call(m_release);
}

void Button::OnClick()
{
    Call(m_click);
}

void Button::OnCancel()
{
    ShowPressed(false);
    Call(m_cancel);
}

// A handler may have given the image another sprite meanwhile; that one stays.
void Button::ShowPressed(bool pressed)
{
    auto* image = m_pressedSprite ? GetObject().GetComponent<Image>() : nullptr;
    if (!image || pressed == (image->GetSprite() == m_pressedSprite))
        return;
    if (pressed)
        m_sprite = image->GetSprite();
    image->SetSprite(pressed ? m_pressedSprite : m_sprite);
}

} // namespace lantern
