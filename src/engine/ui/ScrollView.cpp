#include "engine/ui/ScrollView.h"

#include "engine/device/Clock.h"
#include "engine/motion/Tween.h"
#include "engine/ui/ClipMask.h"
#include "engine/ui/PointerInput.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lantern {

namespace {
constexpr float Friction = 2.6f; // of inertial scrolling
constexpr float SpringBack = 14; // speed of the return from beyond an end, and to a page
constexpr float WheelStep = 120; // units
constexpr float FadeLength = 110;
constexpr float Overscroll = 0.4f; // share of the finger's movement beyond an end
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
    m_content->SetSizeDelta(m_horizontal ? Vec2{length, size.y} : Vec2{size.x, length});
}

float ScrollView::GetContentLength() const
{
    const Vec2 size = m_content->GetSize();
    return m_horizontal ? size.x : size.y;
}

float ScrollView::GetViewLength() const
{
    const Vec2 size = m_viewport->GetSize();
    return m_horizontal ? size.x : size.y;
}

float ScrollView::GetMaxScroll() const
{
    return std::max(0.0f, GetContentLength() - GetViewLength());
}

float ScrollView::GetScroll() const
{
    const Vec3& position = m_content->GetPosition();
    return m_horizontal ? -position.x : position.y;
}

void ScrollView::SetScroll(float scroll)
{
    m_speed = 0;
    m_pageScroll = scroll;
    Move(scroll);
}

void ScrollView::ScrollTo(float scroll, float seconds)
{
    m_speed = 0;
    m_pageScroll = scroll;
    if (m_horizontal)
        Tween::MoveX(*m_content, -scroll, seconds, Ease::OutSine);
    else
        Tween::MoveY(*m_content, scroll, seconds, Ease::OutSine);
}

void ScrollView::FollowContent(float distance)
{
    Move(GetScroll() + distance);
    m_lastScroll += distance;
    m_pageScroll += distance;
    m_dragOffset -= distance;
}

void ScrollView::ScrollIntoView(const SceneObject& object)
{
    const Transform2D toView = m_viewport->GetTransform().Inverse() * object.GetTransform();
    const Box box = object.GetBox();
    const Box view = m_viewport->GetBox();
    const Vec2 low = toView.Apply(box.corner) - view.corner;
    const Vec2 high = view.corner + view.size - toView.Apply(box.corner + box.size);
    // Negative if the object reaches beyond the beginning or the end of the view.
    const float before = m_horizontal ? low.x : high.y;
    const float after = m_horizontal ? high.x : low.y;
    const float delta = before < 0 ? before : std::max(0.0f, -after);
    SetScroll(std::clamp(GetScroll() + delta, 0.0f, GetMaxScroll()));
}

void ScrollView::Move(float scroll)
{
    if (m_horizontal)
        m_content->SetX(-scroll);
    else
        m_content->SetY(scroll);
}

int ScrollView::GetPage() const
{
    return m_pageLength > 0 ? static_cast<int>(std::lround(GetScroll() / m_pageLength)) : 0;
}

// --- dragging ---

// Stops inertial scrolling.
void ScrollView::OnTouchWithin()
{
    m_speed = 0;
    if (Tween::IsMoving(*m_content))
        Tween::Move(*m_content, m_content->GetPosition(), 0);
}

bool ScrollView::ClaimsDrag(Vec2 delta)
{
    const float main = std::abs(m_horizontal ? delta.x : delta.y);
    const float cross = std::abs(m_horizontal ? delta.y : delta.x);
    return m_draggable && main > PointerInput::DragThreshold && main > cross && GetMaxScroll() > 0;
}

void ScrollView::OnDrag(Vec2 position)
{
    const Vec2 local = m_viewport->GetTransform().Inverse().Apply(position);
    const float main = m_horizontal ? -local.x : local.y;
    if (!std::exchange(m_dragged, true))
        m_dragOffset = main - GetScroll();
    const float scroll = main - m_dragOffset;
    const float allowed = std::clamp(scroll, 0.0f, GetMaxScroll());
    Move(allowed + (scroll - allowed) * Overscroll);
}

void ScrollView::OnDragEnd()
{
    m_dragged = false;
    if (m_pageLength <= 0)
        return;
    m_pageScroll = std::round((GetScroll() + m_speed / Friction) / m_pageLength) * m_pageLength;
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

// --- each frame ---

float ScrollView::GetTargetScroll() const
{
    return std::clamp(m_pageLength > 0 ? m_pageScroll : GetScroll(), 0.0f, GetMaxScroll());
}

void ScrollView::FadeSides() const
{
    auto* clip = m_viewport->GetComponent<ClipMask>();
    if (!clip || !m_horizontal || m_pageLength > 0)
        return;
    const float before = std::clamp(GetScroll(), 0.0f, FadeLength);
    const float after = std::clamp(GetMaxScroll() - GetScroll(), 0.0f, FadeLength);
    clip->SetFade({before, after});
}

void ScrollView::OnLateUpdate()
{
    FadeSides();
    const auto time = static_cast<float>(Clock::Get().GetUnscaledDelta());
    const float before = std::exchange(m_lastScroll, GetScroll());
    if (time <= 0)
        return;
    if (m_dragged) {
        const float speed = (GetScroll() - before) / time;
        m_speed += (speed - m_speed) * std::min(1.0f, time * 20); // smoothed
        return;
    }
    if (Tween::IsMoving(*m_content)) {
        m_speed = 0;
        m_pageScroll = GetScroll();
        return;
    }
    const float target = GetTargetScroll();
    if (const float distance = target - GetScroll(); distance != 0) {
        m_speed = 0;
        Move(std::abs(distance) < 0.5f ? target : GetScroll() + distance * (1 - std::exp(-SpringBack * time)));
    } else if (m_speed != 0) {
        Move(GetScroll() + m_speed * time);
        m_speed = std::abs(m_speed) < 10 ? 0 : m_speed * std::exp(-Friction * time);
    }
}

} // namespace lantern
