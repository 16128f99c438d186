// A picture in a screen: whole, with edges that keep their size, or filled up to some part like a gauge.
#pragma once

#include "engine/draw/Painter.h"
#include "engine/ui/Graphic.h"

namespace lantern {

enum class FillFrom
{
    Left,
    Right,
    Top,
    Bottom
};

class Image : public Graphic
{
public:
    const Sprite* GetSprite() const { return m_sprite; }
    void SetSprite(const Sprite* sprite); // none: nothing is drawn
    void SetPlain();                      // a box in the image's colour, until it gets a sprite

    float GetFill() const { return m_fill; }
    void SetFill(float part) { m_fill = std::clamp(part, 0.0f, 1.0f); }
    void SetFillFrom(FillFrom side) { m_fillFrom = side; }

    // How far the picture reaches beyond the object on each side: edge lines and shadows.
    void SetMargins(const Sprite::Insets& margins) { m_margins = margins; }
    void SetSpriteScale(float scale) { m_spriteScale = scale; } // of the edges that keep their size
    void SetCover(bool cover) { m_cover = cover; }  // keeps its shape and is as large as it takes to fill the object
    void SetOpaque(bool solid) { m_solid = solid; } // what it covers completely isn't drawn
    void SetBlend(Blend blend) { m_blend = blend; }

    void OnDraw(Painter& painter) override;

private:
    Box FindBox() const;

    const Sprite* m_sprite = nullptr;
    Sprite::Insets m_margins;
    float m_spriteScale = 1;
    float m_fill = 1;
    FillFrom m_fillFrom = FillFrom::Left;
    Blend m_blend = Blend::Normal;
    bool m_plain = false;
    bool m_cover = false;
    bool m_solid = false;
};

// A temporary sprite of an image, while a button is pressed or an input field has the focus.
class SpriteOverride
{
public:
    void Set(const Sprite* sprite) { m_sprite = sprite; }
    void Show(const SceneObject& object, bool shown);

private:
    const Sprite* m_sprite = nullptr;
    const Sprite* m_own = nullptr;
};

} // namespace lantern
