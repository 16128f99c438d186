// Draws a sprite: stretched, nine-sliced, or partly filled for gauges.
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
    void SetSprite(const Sprite* sprite); // null: draws nothing
    void SetPlain();                      // draws a plain box instead, until it gets a sprite

    float GetFill() const { return m_fill; }
    void SetFill(float share) { m_fill = std::clamp(share, 0.0f, 1.0f); }
    void SetFillFrom(FillFrom side) { m_fillFrom = side; }

    // How far the sprite reaches beyond the object on each side, with outlines and shadows.
    void SetMargins(const Sprite::Insets& margins) { m_margins = margins; }
    void SetSpriteScale(float scale) { m_spriteScale = scale; } // of nine-slice edges
    void SetCover(bool cover) { m_cover = cover; }              // fills the object, and keeps the aspect ratio
    // Nothing behind it is drawn (occlusion culling). Only for nine-slice sprites.
    void SetOpaque(bool opaque) { m_opaque = opaque; }
    void SetBlend(Blend blend) { m_blend = blend; } // only for sprites that are neither nine-sliced nor partly filled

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
    bool m_opaque = false;
};

// A temporary sprite of an image, while a button is pressed or an input field has the focus.
class SpriteOverride
{
public:
    void Set(const Sprite* sprite) { m_sprite = sprite; }
    void Show(const SceneObject& object, bool shown);

private:
    const Sprite* m_sprite = nullptr;
    const Sprite* m_original = nullptr;
};

} // namespace lantern
