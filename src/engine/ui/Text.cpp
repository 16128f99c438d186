#include "engine/ui/Text.h"

#include "engine/draw/Painter.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lantern {

namespace {
constexpr float Smallest = 10; // letters that can still be read
constexpr float LeastForWords = 0.7f;
} // namespace

void Text::SetText(std::string text)
{
    if (m_text == text)
        return;
    m_text = std::move(text);
    m_layoutWidth = -1;
}

void Text::SetLook(const Look& look)
{
    m_look = look;
    m_layoutWidth = -1;
}

void Text::SetSize(float size)
{
    if (m_look.style.size == size)
        return;
    m_look.style.size = size;
    m_layoutWidth = -1;
}

const TextLayout& Text::GetLayout() const
{
    const Vec2 room = GetObject().GetSize();
    if (m_layoutWidth == room.x && m_layout.IsCurrent())
        return m_layout;
    m_layoutWidth = room.x;
    TextStyle& style = m_fitted = m_look.style;
    style.width = m_look.wrap || style.cut ? room.x : 0;
    m_layout = LayoutText(m_text, style);
    if (style.width == 0 && room.x > 0 && m_layout.size.x > room.x) {
        style.size = std::max(Smallest, std::floor(style.size * room.x / m_layout.size.x));
        m_layout = LayoutText(m_text, style);
    }
    // Words stay whole, too, unless the letters would get much smaller than their neighbours'.
    const auto fits = [&] {
        return m_layout.size.y <= room.y && m_layout.size.x <= room.x &&
               !(m_layout.isWordBroken && style.size > m_look.style.size * LeastForWords);
    };
    while (m_look.wrap && m_look.fit && room.y > 0 && !fits() && style.size > Smallest) {
        style.size = std::floor(style.size * 0.95f);
        m_layout = LayoutText(m_text, style);
    }
    return m_layout;
}

Vec2 Text::FindCorner(const TextLayout& layout) const
{
    const Box box = GetObject().GetBox();
    const Vec2 left = box.size - layout.size;
    const float across = static_cast<float>(m_look.style.align) * 0.5f;
    const float down = static_cast<float>(m_look.place) * 0.5f;
    return {box.corner.x + left.x * across, box.corner.y + box.size.y - left.y * down};
}

// Laid out once more up to there, a stroke at the end stands where the cursor does.
Box Text::FindCursor(size_t byte) const
{
    const Vec2 corner = FindCorner(GetLayout());
    TextStyle style = m_fitted;
    style.align = TextAlign::Left;
    const TextLayout before = LayoutText(m_text.substr(0, byte) + "|", style);
    const float height = style.size * 1.1f;
    if (before.glyphs.empty())
        return {corner + Vec2{0, -height}, {3, height}};
    const Box& stroke = before.glyphs.back().place;
    return {corner + Vec2{stroke.corner.x, stroke.Middle().y - height / 2}, {3, height}};
}

void Text::OnDraw(Painter& painter)
{
    if (!m_text.empty() && GetColour().a > 0)
        painter.DrawText(GetLayout(), FindCorner(GetLayout()), GetColour());
}

} // namespace lantern
