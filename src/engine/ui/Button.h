// A button, to tap or to press and hold. It draws nothing itself, so any object can have one.
#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/PointerTarget.h"

#include <functional>

namespace lantern {

class Button : public PointerTarget
{
public:
    // Each event has one handler: a new one replaces it.
    void SetOnClick(std::function<void()> handler) { m_click = std::move(handler); }

    // For holding. The press handler receives the button's number, see GetNumber. If the press becomes a drag of a
    // list, the cancel handler is called instead of the release handler. While the finger moves outside the button, the
    // leave handler is called for each move; the release handler still follows.
    void SetOnPress(std::function<void(int)> handler) { m_press = std::move(handler); }
    void SetOnRelease(std::function<void()> handler) { m_release = std::move(handler); }
    void SetOnCancel(std::function<void()> handler) { m_cancel = std::move(handler); }
    void SetOnLeave(std::function<void()> handler) { m_leave = std::move(handler); }

    // Replaces the sprite of its image while it is pressed.
    void SetPressedSprite(const Sprite* sprite) { m_pressed.Set(sprite); }
    void ShowPressed(bool pressed) { m_pressed.Show(GetObject(), pressed); }

    // How far taps count beyond its object, for example on a label below it.
    void SetHitMargins(const Sprite::Insets& margins) { m_hitMargins = margins; }
    Box GetHitBox() const override;

    int GetNumber() const { return m_number; }
    void SetNumber(int number) { m_number = number; }

    void OnPress(Vec2) override;
    void OnRelease(Vec2) override;
    void OnClick() override;
    void OnLeave() override;
    void OnCancel() override;
    void OnHide() override { m_pressed.Show(GetObject(), false); }

private:
    std::function<void()> m_click;
    std::function<void(int)> m_press;
    std::function<void()> m_release;
    std::function<void()> m_cancel;
    std::function<void()> m_leave;
    SpriteOverride m_pressed;
    Sprite::Insets m_hitMargins;
    int m_number = 0;
};

} // namespace lantern
