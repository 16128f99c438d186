// Base of components, which give a scene object its behaviour and appearance. Callbacks that aren't overridden cost
// nothing in a frame.
#pragma once

#include "engine/async/TaskScope.h"
#include "engine/scene/WeakRef.h"

#include <type_traits>

namespace lantern {

class Painter;
class SceneObject;

class Component : public WeakRefTarget
{
public:
    virtual ~Component() = default;

    SceneObject& GetObject() const { return *m_object; }
    TaskScope GetTaskScope() const; // tasks of a component end with its object
    bool IsEnabled() const { return m_enabled; }
    bool IsActive() const; // enabled, on an object that is shown
    void SetEnabled(bool enabled);

    virtual void OnCreate() {}  // once, when its object and all children exist
    virtual void OnDestroy() {} // once
    virtual void OnShow() {}    // each time it becomes visible in the tree
    virtual void OnHide() {}    // each time it is no longer visible
    virtual void OnStart() {}   // before the first frame in which it is shown
    virtual void OnUpdate() {}  // each frame while shown
    virtual void OnLateUpdate() {}
    virtual void OnPause(bool) {} // the application went to the background, or came back
    virtual void OnFocus() {}     // the player came back to the window
    virtual void OnQuit() {}

    virtual void OnDraw(Painter&) {}      // before the children, in the object's coordinates
    virtual void OnDrawAfter(Painter&) {} // after them

private:
    friend class SceneObject;
    friend class Scene;

    enum Callback : unsigned
    {
        Start = 1,
        Update = 2,
        LateUpdate = 4,
        Pause = 8,
        Quit = 16,
        Draw = 32,
        Focus = 64
    };

    // The callbacks that T overrides.
    template <class T>
    static constexpr unsigned FindCallbacks()
    {
        constexpr auto differs = [](auto own, auto base) { return !std::is_same_v<decltype(own), decltype(base)>; };
        return (differs(&T::OnStart, &Component::OnStart) ? Start : 0u) |
               (differs(&T::OnUpdate, &Component::OnUpdate) ? Update : 0u) |
               (differs(&T::OnLateUpdate, &Component::OnLateUpdate) ? LateUpdate : 0u) |
               (differs(&T::OnPause, &Component::OnPause) ? Pause : 0u) |
               (differs(&T::OnFocus, &Component::OnFocus) ? Focus : 0u) |
               (differs(&T::OnQuit, &Component::OnQuit) ? Quit : 0u) |
               (differs(&T::OnDraw, &Component::OnDraw) ? Draw : 0u) |
               (differs(&T::OnDrawAfter, &Component::OnDrawAfter) ? Draw : 0u);
    }

    SceneObject* m_object = nullptr;
    unsigned m_callbacks = 0;
    bool m_enabled = true;
    bool m_created = false;
    bool m_started = false;
};

} // namespace lantern
