#include "engine/ui/PointerInput.h"

#include "engine/device/Clock.h"
#include "engine/draw/Window.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Clip.h"
#include "engine/ui/KeyInput.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace lantern {

namespace {

constexpr double DecisionSeconds = 0.45; // from what one sees to the tap
constexpr double AgainSeconds = 0.85;    // so long looks who taps a place again
constexpr double BringSeconds = 0.3;     // what a tap brings is there by then
constexpr double LookInterval = 0.05;    // between two looks at what there is
constexpr float SamePlace = 80;          // so far apart are two taps of a thumb that means one place

bool Contains(const SceneObject& object, Vec2 place)
{
    return object.GetBox().Contains(object.GetTransform().Inverse().Apply(place));
}

bool HasTarget(const SceneObject& object)
{
    return std::ranges::any_of(object.GetComponents(), [](const auto& component) {
        return component->IsEnabled() && dynamic_cast<const PointerTarget*>(component.get());
    });
}

SceneObject* FindTargetIn(SceneObject& object, Vec2 place)
{
    if (!object.IsActive() || object.GetOpacity() <= 0)
        return nullptr;
    const bool inside = Contains(object, place);
    if (!inside && object.GetComponent<Clip>())
        return nullptr;
    for (const auto& child : object.GetChildren() | std::views::reverse)
        if (SceneObject* found = FindTargetIn(*child, place))
            return found;
    return inside && HasTarget(object) ? &object : nullptr;
}

// Pictures and conversations go on wherever one taps: who drums means them too.
bool IsTappedAnywhere(const SceneObject& object)
{
    const Vec2 canvas = Window::Get().GetView().size;
    const Vec2 size = object.GetSize();
    return size.x * size.y > canvas.x * canvas.y / 2;
}

// Who listens on an object, whatever the listeners do to it and to each other.
std::vector<Ref<PointerTarget>> FindListeners(const SceneObject& object)
{
    std::vector<Ref<PointerTarget>> listeners;
    for (const auto& component : object.GetComponents())
        if (auto* target = dynamic_cast<PointerTarget*>(component.get()); target && target->IsEnabled())
            listeners.emplace_back(target);
    return listeners;
}

template <class Function>
void Tell(const Ref<SceneObject>& object, Function function)
{
    if (!object || !object->IsActive())
        return;
    for (const auto& listener : FindListeners(*object))
        if (listener)
            function(*listener);
}

} // namespace

PointerInput& PointerInput::Get()
{
    static PointerInput input;
    return input;
}

SceneObject* PointerInput::FindTarget(Vec2 place)
{
    return FindTargetIn(Scene::Get().GetRoot(), place);
}

PointerInput::Finger* PointerInput::Find(int number)
{
    const auto finger = std::ranges::find(m_fingers, number, &Finger::number);
    return finger == m_fingers.end() ? nullptr : &*finger;
}

std::optional<Vec2> PointerInput::GetTouch() const
{
    return m_fingers.empty() ? std::nullopt : std::optional(m_fingers.front().place);
}

// When a tap at this place was decided. Who drums there goes on with what he had decided before.
double PointerInput::FindDecision(const SceneObject& target, Vec2 place) const
{
    const double calmly = m_now - DecisionSeconds;
    if (!m_last || (place - m_last->place).Length() >= SamePlace)
        return std::clamp(m_known, calmly, m_now);
    const double rest = m_now - m_last->time;
    if (rest >= AgainSeconds || IsTappedAnywhere(target))
        return std::max(m_last->decided, calmly);
    return rest < DecisionSeconds ? m_last->decided : std::max(m_last->decided, m_now - AgainSeconds);
}

bool PointerInput::IsTooSoon(Vec2 place) const
{
    const SceneObject* target = FindTarget(place);
    return target && IsToTap(*target) && !m_memory.WasThere(*target, place, FindDecision(*target, place));
}

void PointerInput::Press(Vec2 place, int number)
{
    if (Find(number))
        return;
    m_pressed = true;
    const Ref<SceneObject> target = FindTarget(place);
    const bool tooSoon = IsTooSoon(place);
    if (target)
        m_last = Tap{place, m_now, FindDecision(*target, place)};
    m_fingers.push_back({number, place, place, target, tooSoon ? nullptr : target, {}});
    KeyInput::Get().EndEditUnlessIn(target.Get());
    for (SceneObject* outer = target.Get(); outer; outer = outer->GetParent())
        Tell(outer, [](PointerTarget& listener) { listener.OnTouchWithin(); });
    if (tooSoon)
        return;
    Tell(target, [place](PointerTarget& listener) { listener.OnPress(place); });
}

void PointerInput::Move(Vec2 place, int number)
{
    Finger* finger = Find(number);
    if (!finger || finger->place == place)
        return;
    finger->place = place;
    if (!finger->dragged)
        StartDrag(*finger);
    if (const Ref<PointerTarget> dragged = finger->dragged; dragged && dragged->IsActive())
        dragged->OnDrag(place);
    else if (finger->pressed && (place - finger->start).Length() > DragStart && !Contains(*finger->pressed, place))
        Tell(finger->pressed, [](PointerTarget& listener) { listener.OnLeave(); });
}

// The innermost object that wants the movement takes it, and the press is over for everybody else.
void PointerInput::StartDrag(Finger& finger)
{
    const Vec2 by = finger.place - finger.start;
    for (SceneObject* outer = finger.touched.Get(); outer && !finger.dragged; outer = outer->GetParent())
        for (const auto& listener : FindListeners(*outer))
            if (!finger.dragged && listener->IsActive() && listener->ClaimsDrag(by))
                finger.dragged = listener;
    if (!finger.dragged)
        return;
    m_last.reset(); // that was no tap
    const Ref<PointerTarget> dragged = finger.dragged;
    if (!finger.pressed)
        dragged->OnPress(finger.start);
    Tell(std::exchange(finger.pressed, {}), [&dragged](PointerTarget& listener) {
        if (dragged != &listener)
            listener.OnCancel();
    });
}

void PointerInput::Release(Vec2 place, int number)
{
    Move(place, number);
    const Finger* found = Find(number);
    if (!found)
        return;
    const Finger finger = *found;
    m_fingers.erase(m_fingers.begin() + (found - m_fingers.data()));
    if (finger.dragged && finger.dragged->IsActive())
        finger.dragged->OnDragEnd();
    if (finger.dragged || (finger.pressed && IsToTap(*finger.pressed)))
        m_known = m_now + BringSeconds;
    const bool click = finger.pressed && FindTarget(place) == finger.pressed.Get();
    Tell(finger.pressed, [place](PointerTarget& listener) { listener.OnRelease(place); });
    if (click)
        Tell(finger.pressed, [](PointerTarget& listener) { listener.OnClick(); });
}

void PointerInput::ExpectNews()
{
    m_last.reset();
    m_known = m_now + BringSeconds;
}

void PointerInput::EndFrame()
{
    m_pressed = false;
    m_now += Clock::Get().GetUnscaledDelta();
    if (m_now < m_known || m_now >= m_nextLook) {
        m_memory.Look(m_now);
        m_nextLook = m_now + LookInterval;
    }
}

void PointerInput::Wheel(Vec2 place, float steps)
{
    for (SceneObject* outer = FindTarget(place); outer; outer = outer->GetParent())
        for (const auto& listener : FindListeners(*outer))
            if (listener->OnWheel(steps))
                return;
}

void PointerInput::CancelAll()
{
    m_last.reset();
    m_memory.Forget();
    for (const Finger& finger : std::exchange(m_fingers, {})) {
        if (finger.dragged && finger.dragged->IsActive())
            finger.dragged->OnDragEnd();
        Tell(finger.pressed, [](PointerTarget& listener) { listener.OnCancel(); });
    }
}

} // namespace lantern
