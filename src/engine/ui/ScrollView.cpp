#include "engine/ui/ScrollView.h"

#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Clip.h"
#include "engine/ui/PointerInput.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lantern {

namespace {
constexpr float Friction = 2.6f; // how fast a glide slows down
constexpr float Pull = 14;       // how fast it settles
constexpr float WheelStep = 120; // units
constexpr float FadeLength = 110;
constexpr float Resistance = 0.4f; // how far it follows the finger beyond its end
} // namespace

void ScrollView::OnCreate()
{
    m_viewport = GetObject().Find("Viewport");
    m_content = GetObject().Find("Viewport/Content");
    if (!m_viewport)
        m_viewport = GetObject().AddChild("Viewport");
    if (!m_content)
        m_content = m_viewport->AddChild("Content");
}

// --- lengths ---

void ScrollView::SetContentLength(float length)
{
    const Vec2 size = m_content->GetSizeDelta();
    m_content->SetSizeDelta(m_sideways ? Vec2{length, size.y} : Vec2{size.x, length});
}

float ScrollView::GetContentLength() const
{
    const Vec2 size = m_content->GetSize();
    return m_sideways ? size.x : size.y;
}

float ScrollView::GetViewLength() const
{
    const Vec2 size = m_viewport->GetSize();
    return m_sideways ? size.x : size.y;
}

float ScrollView::GetMaxScroll() const
{
    return std::max(0.0f, GetContentLength() - GetViewLength());
}

float ScrollView::GetScroll() const
{
    const Vec3& place = m_content->GetPosition();
    return m_sideways ? -place.x : place.y;
}

void ScrollView::SetScroll(float scroll)
{
    m_speed = 0;
    m_page = scroll;
    Move(scroll);
}

void ScrollView::ScrollTo(float scroll, float seconds)
{
    m_speed = 0;
    m_page = scroll;
    if (m_sideways)
        Tween::MoveX(*m_content, -scroll, seconds, Ease::OutSine);
    else
        Tween::MoveY(*m_content, scroll, seconds, Ease::OutSine);
}

void ScrollView::ScrollIntoView(const SceneObject& thing)
{
    const Transform2D toView = m_viewport->GetTransform().Inverse() * thing.GetTransform();
    const Box box = thing.GetBox();
    const Box view = m_viewport->GetBox();
    const Vec2 low = toView.Apply(box.corner) - view.corner;
    const Vec2 high = view.corner + view.size - toView.Apply(box.corner + box.size);
    // What is missing at the end of the way counts forwards, at its beginning backwards.
    const float before = m_sideways ? low.x : high.y;
    const float after = m_sideways ? high.x : low.y;
    const float way = before < 0 ? before : std::max(0.0f, -after);
    SetScroll(std::clamp(GetScroll() + way, 0.0f, GetMaxScroll()));
}

void ScrollView::Move(float scroll)
{
    if (m_sideways)
        m_content->SetX(-scroll);
    else
        m_content->SetY(scroll);
}

int ScrollView::GetPage() const
{
    return m_pageLength > 0 ? static_cast<int>(std::lround(GetScroll() / m_pageLength)) : 0;
}

// --- the finger ---

// Catches a list that glides.
void ScrollView::OnTouchWithin()
{
    m_speed = 0;
    if (Tween::IsMoving(*m_content))
        Tween::Move(*m_content, m_content->GetPosition(), 0);
}

bool ScrollView::ClaimsDrag(Vec2 by)
{
    const float along = std::abs(m_sideways ? by.x : by.y);
    const float across = std::abs(m_sideways ? by.y : by.x);
    return m_draggable && along > PointerInput::DragStart && along > across && GetMaxScroll() > 0;
}

void ScrollView::OnDrag(Vec2 place)
{
    const Vec2 inside = m_viewport->GetTransform().Inverse().Apply(place);
    const float along = m_sideways ? -inside.x : inside.y;
    if (!std::exchange(m_dragged, true))
        m_grip = along - GetScroll();
    const float wanted = along - m_grip;
    const float allowed = std::clamp(wanted, 0.0f, GetMaxScroll());
    Move(allowed + (wanted - allowed) * Resistance);
}

void ScrollView::OnDragEnd()
{
    m_dragged = false;
    if (m_pageLength <= 0)
        return;
    m_page = std::round((GetScroll() + m_speed / Friction) / m_pageLength) * m_pageLength;
    m_speed = 0;
}

bool ScrollView::OnWheel(float steps)
{
    if (!m_draggable || GetMaxScroll() <= 0)
        return false;
    OnTouchWithin();
    SetScroll(std::clamp(GetScroll() - steps * WheelStep, 0.0f, GetMaxScroll()));
    return true;
}

void ScrollView::OnHide()
{
    m_dragged = false;
    m_speed = 0;
}

// --- on its own ---

float ScrollView::FindRest() const
{
    return std::clamp(m_pageLength > 0 ? m_page : GetScroll(), 0.0f, GetMaxScroll());
}

void ScrollView::FadeSides() const
{
    auto* clip = m_viewport->GetComponent<Clip>();
    if (!clip || !m_sideways || m_pageLength > 0)
        return;
    const float before = std::clamp(GetScroll(), 0.0f, FadeLength);
    const float after = std::clamp(GetMaxScroll() - GetScroll(), 0.0f, FadeLength);
    clip->SetFade({before, after});
}

void ScrollView::OnLateUpdate()
{
    FadeSides();
    const auto time = static_cast<float>(Clock::Get().GetUnscaledDelta());
    const float before = std::exchange(m_previous, GetScroll());
    if (time <= 0)
        return;
    if (m_dragged) {
        const float speed = (GetScroll() - before) / time;
        m_speed += (speed - m_speed) * std::min(1.0f, time * 20); // of the last movements, not of a last tremble
        return;
    }
    if (Tween::IsMoving(*m_content)) {
        m_speed = 0;
        m_page = GetScroll();
        return;
    }
    const float rest = FindRest();
    if (const float distance = rest - GetScroll(); distance != 0) {
        m_speed = 0;
        Move(std::abs(distance) < 0.5f ? rest : GetScroll() + distance * (1 - std::exp(-Pull * time)));
    } else if (m_speed != 0) {
        Move(GetScroll() + m_speed * time);
        m_speed = std::abs(m_speed) < 10 ? 0 : m_speed * std::exp(-Friction * time);
    }
}

} // namespace lantern
