#include "engine/ui/Image.h"

#include "engine/scene/SceneObject.h"

namespace lantern {

void Image::SetSprite(const Sprite* sprite)
{
    m_sprite = sprite;
    m_plain = false;
}

void Image::SetPlain()
{
    m_sprite = nullptr;
    m_plain = true;
}

Box Image::FindBox() const
{
    Box box = GetObject().GetBox();
    if (m_cover && m_sprite) {
        const Vec2 size = m_sprite->size;
        const Vec2 covering = size * std::max(box.size.x / size.x, box.size.y / size.y);
        return {box.Middle() - covering * 0.5f, covering};
    }
    box.corner = box.corner - Vec2{m_margins.left, m_margins.bottom};
    box.size += Vec2{m_margins.left + m_margins.right, m_margins.top + m_margins.bottom};
    return box;
}

namespace {

// 0 to 1, from the lower left corner.
Box FindFilledSection(FillFrom side, float fill)
{
    switch (side) {
    case FillFrom::Left:
        return {{0, 0}, {fill, 1}};
    case FillFrom::Right:
        return {{1 - fill, 0}, {fill, 1}};
    case FillFrom::Top:
        return {{0, 1 - fill}, {1, fill}};
    case FillFrom::Bottom:
        return {{0, 0}, {1, fill}};
    }
    return {{0, 0}, {1, 1}};
}

} // namespace

void Image::OnDraw(Painter& painter)
{
    if (GetColour().a <= 0 || m_fill <= 0)
        return;
    const Box box = FindBox();
    const Box section = FindFilledSection(m_fillFrom, m_fill);
    const Box filled{box.corner + box.size * section.corner, box.size * section.size};
    if (!m_sprite) {
        if (m_plain)
            painter.DrawBox(filled, GetColour());
        return;
    }
    if (m_sprite->insets == Sprite::Insets()) {
        if (m_fill < 1)
            painter.DrawSection(*m_sprite, box, section, GetColour());
        else
            painter.DrawSprite(*m_sprite, box, GetColour(), m_blend);
        return;
    }
    if (m_opaque && GetColour().a >= 1) {
        // Rounded corners and outlines are in the outer half of the edges.
        const Sprite::Insets& edges = m_sprite->insets;
        const float half = m_spriteScale * 0.5f;
        painter.CullBehind({filled.corner + Vec2{edges.left, edges.bottom} * half,
                            filled.size - Vec2{edges.left + edges.right, edges.bottom + edges.top} * half});
    }
    // A gauge is drawn as a whole sprite of the filled size, so that both its ends are rounded.
    if (m_spriteScale == 1)
        return painter.DrawSliced(*m_sprite, filled, GetColour());
    const Transform2D transform = painter.GetTransform();
    painter.SetTransform(transform * Transform2D::Scale({m_spriteScale, m_spriteScale}));
    painter.DrawSliced(*m_sprite, {filled.corner * (1 / m_spriteScale), filled.size * (1 / m_spriteScale)},
                       GetColour());
    painter.SetTransform(transform);
}

// Doesn't change the image if it has received another sprite meanwhile.
void SpriteOverride::Show(const SceneObject& object, bool shown)
{
    auto* image = m_sprite ? object.GetComponent<Image>() : nullptr;
    if (!image || shown == (image->GetSprite() == m_sprite))
        return;
    if (shown)
        m_original = image->GetSprite();
    image->SetSprite(shown ? m_sprite : m_original);
}

} // namespace lantern
