#include "engine/ui/PointerInput.h"

#include "engine/device/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/ui/ClipMask.h"
#include "engine/ui/KeyInput.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace lantern {

namespace {

bool Contains(const SceneObject& object, Vec2 position)
{
    return object.GetBox().Contains(object.GetTransform().Inverse().Apply(position));
}

bool IsHit(const SceneObject& object, Vec2 position)
{
    const Vec2 local = object.GetTransform().Inverse().Apply(position);
    return std::ranges::any_of(object.GetComponents(), [local](const auto& component) {
        const auto* target = dynamic_cast<const PointerTarget*>(component.get());
        return target && target->IsEnabled() && target->GetHitBox().Contains(local);
    });
}

SceneObject* FindTargetIn(SceneObject& object, Vec2 position)
{
    if (!object.IsActive() || object.GetOpacity() <= 0)
        return nullptr;
    if (object.GetComponent<ClipMask>() && !Contains(object, position))
        return nullptr;
    for (const auto& child : object.GetChildren() | std::views::reverse)
        if (SceneObject* found = FindTargetIn(*child, position))
            return found;
    return IsHit(object, position) ? &object : nullptr;
}

// As weak references, because a callback may destroy the others.
std::vector<WeakRef<PointerTarget>> FindListeners(const SceneObject& object)
{
    std::vector<WeakRef<PointerTarget>> listeners;
    for (const auto& component : object.GetComponents())
        if (auto* target = dynamic_cast<PointerTarget*>(component.get()); target && target->IsEnabled())
            listeners.emplace_back(target);
    return listeners;
}

template <class Function>
void NotifyTargets(const WeakRef<SceneObject>& object, Function function)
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

SceneObject* PointerInput::FindTarget(Vec2 position)
{
    return FindTargetIn(Scene::Get().GetRoot(), position);
}

PointerInput::Finger* PointerInput::Find(int number)
{
    const auto finger = std::ranges::find(m_fingers, number, &Finger::number);
    return finger == m_fingers.end() ? nullptr : &*finger;
}

std::optional<Vec2> PointerInput::GetTouch() const
{
    return m_fingers.empty() ? std::nullopt : std::optional(m_fingers.front().position);
}

bool PointerInput::IsAccidentalTap(Vec2 position) const
{
    const SceneObject* target = FindTarget(position);
    return target && m_filter.IsAccidental(*target, position);
}

void PointerInput::Press(Vec2 position, int number)
{
    if (Find(number))
        return;
    m_pressed = true;
    const WeakRef<SceneObject> target = FindTarget(position);
    const bool isAccidental = IsAccidentalTap(position);
    m_filter.BeginTap(isAccidental ? nullptr : target.Get(), position);
    m_fingers.push_back({number, position, position, target, isAccidental ? nullptr : target, {}});
    KeyInput::Get().EndEditUnlessIn(target.Get());
    for (SceneObject* object = target.Get(); object; object = object->GetParent())
        NotifyTargets(object, [](PointerTarget& listener) { listener.OnTouchWithin(); });
    if (isAccidental)
        return;
    NotifyTargets(target, [position](PointerTarget& listener) { listener.OnPress(position); });
}

void PointerInput::Move(Vec2 position, int number)
{
    Finger* finger = Find(number);
    if (!finger || finger->position == position)
        return;
    finger->position = position;
    if (!finger->dragged)
        StartDrag(*finger);
    if (const WeakRef<PointerTarget> dragged = finger->dragged; dragged && dragged->IsActive())
        dragged->OnDrag(position);
    else if (finger->pressed && (position - finger->start).Length() > DragThreshold &&
             !IsHit(*finger->pressed, position))
        NotifyTargets(finger->pressed, [](PointerTarget& listener) { listener.OnLeave(); });
}

// The innermost object that claims the drag gets it; the press is cancelled for all others.
void PointerInput::StartDrag(Finger& finger)
{
    const Vec2 delta = finger.position - finger.start;
    for (SceneObject* object = finger.touched.Get(); object && !finger.dragged; object = object->GetParent())
        for (const auto& listener : FindListeners(*object))
            if (!finger.dragged && listener->IsActive() && listener->ClaimsDrag(delta))
                finger.dragged = listener;
    if (!finger.dragged)
        return;
    const WeakRef<PointerTarget> dragged = finger.dragged;
    if (!finger.pressed)
        dragged->OnPress(finger.start);
    NotifyTargets(std::exchange(finger.pressed, {}), [&dragged](PointerTarget& listener) {
        if (dragged != &listener)
            listener.OnCancel();
    });
}

void PointerInput::Release(Vec2 position, int number)
{
    Move(position, number);
    const Finger* found = Find(number);
    if (!found)
        return;
    const Finger finger = *found;
    m_fingers.erase(m_fingers.begin() + (found - m_fingers.data()));
    if (finger.dragged)
        AcceptNewTargets();
    else
        m_filter.EndTap();
    if (finger.dragged && finger.dragged->IsActive())
        finger.dragged->OnDragEnd();
    const bool click = finger.pressed && FindTarget(position) == finger.pressed.Get();
    NotifyTargets(finger.pressed, [position](PointerTarget& listener) { listener.OnRelease(position); });
    if (click)
        NotifyTargets(finger.pressed, [](PointerTarget& listener) { listener.OnClick(); });
}

void PointerInput::AcceptNewTargets()
{
    m_filter.AcceptNewTargets();
}

void PointerInput::EndFrame()
{
    m_pressed = false;
    m_filter.RecordFrame(Clock::Get().GetUnscaledDelta()); // is limited after a stall, in which nothing was visible
}

void PointerInput::Wheel(Vec2 position, float steps)
{
    for (SceneObject* object = FindTarget(position); object; object = object->GetParent())
        for (const auto& listener : FindListeners(*object))
            if (listener->OnWheel(steps))
                return;
}

void PointerInput::CancelAll()
{
    m_filter.Reset();
    for (const Finger& finger : std::exchange(m_fingers, {})) {
        if (finger.dragged && finger.dragged->IsActive())
            finger.dragged->OnDragEnd();
        NotifyTargets(finger.pressed, [](PointerTarget& listener) { listener.OnCancel(); });
    }
}

} // namespace lantern
