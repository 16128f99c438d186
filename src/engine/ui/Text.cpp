#include "engine/ui/Text.h"

#include "engine/draw/Painter.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace lantern {

void Text::SetText(std::string text)
{
    if (m_text == text)
        return;
    m_text = std::move(text);
    InvalidateLayout();
}

void Text::SetLook(const Look& look)
{
    if (m_look == look)
        return;
    m_look = look;
    InvalidateLayout();
}

void Text::SetSize(int size)
{
    const auto fontSize = static_cast<float>(size);
    if (m_look.style.size == fontSize)
        return;
    m_look.style.size = fontSize;
    InvalidateLayout();
}

TextStyle Text::FindStyle() const
{
    const Vec2 size = GetObject().GetSize();
    TextStyle style = m_look.style;
    style.width = m_look.wrap || style.ellipsis ? size.x : 0;
    if (!m_look.wrap)
        style.shrinkToFit = {size.x, 0};
    else if (m_look.fit)
        style.shrinkToFit = size;
    return style;
}

const TextLayout& Text::GetLayout() const
{
    const Vec2 size = GetObject().GetSize();
    if (m_layoutSize != size || !m_layout.IsCurrent())
        LayoutText(m_text, FindStyle(), m_layout);
    m_layoutSize = size;
    return m_layout;
}

Vec2 Text::FindCorner(const TextLayout& layout) const
{
    const Box box = GetObject().GetBox();
    const Vec2 free = box.size - layout.size;
    const float horizontal = static_cast<float>(m_look.style.align) * 0.5f;
    const float vertical = static_cast<float>(m_look.verticalAlign) * 0.5f;
    return {box.corner.x + free.x * horizontal, box.corner.y + box.size.y - free.y * vertical};
}

// Lays out the text up to the cursor with a "|" at its end, which is then at the cursor's position.
Box Text::FindCursor(size_t byte) const
{
    const Vec2 corner = FindCorner(GetLayout());
    TextStyle style = FindStyle();
    style.size = m_layout.fontSize;
    style.shrinkToFit = {};
    style.align = TextAlign::Left;
    const TextLayout before = LayoutText(m_text.substr(0, byte) + "|", style);
    const float height = style.size * 1.1f;
    if (before.glyphs.empty())
        return {corner + Vec2{0, -height}, {3, height}};
    const Box& stroke = before.glyphs.back().box;
    return {corner + Vec2{stroke.corner.x, stroke.Middle().y - height / 2}, {3, height}};
}

void Text::OnDraw(Painter& painter)
{
    if (!m_text.empty() && GetColour().a > 0)
        painter.DrawText(GetLayout(), FindCorner(GetLayout()), GetColour());
}

} // namespace lantern
