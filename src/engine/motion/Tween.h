// Tweens: animate position, scale, colour or opacity of an object over time.
//
//     Tween::MoveY(content, 0, 0.05f, Ease::OutSine);
//     Tween::Scale(box, 1.2f, 0.1f).OnDone([&box] { Tween::Scale(box, 1, 0.05f); });
//     co_await Tween::Scale(star, 3, 0.2f, Ease::OutBounce);
//
// A tween runs on while its object is hidden and stops when it is destroyed. A new tween replaces a running one on the
// same property. A stopped or replaced tween doesn't call OnDone and cancels the task that awaits it; a shake restores
// the start value. Tweens of 0.001 s or less are finished when the call returns.
#pragma once

#include "engine/async/Task.h"
#include "engine/motion/Ease.h"
#include "engine/scene/SceneObject.h"

#include <array>
#include <functional>
#include <memory>

namespace lantern {

class Tween
{
public:
    static Tween MoveX(SceneObject& object, float to, float seconds, Ease ease = Ease::OutQuad);
    static Tween MoveY(SceneObject& object, float to, float seconds, Ease ease = Ease::OutQuad);
    static Tween Move(SceneObject& object, const Vec3& to, float seconds, Ease ease = Ease::OutQuad);
    static Tween Scale(SceneObject& object, float to, float seconds, Ease ease = Ease::OutQuad);
    static Tween ScaleX(SceneObject& object, float to, float seconds, Ease ease = Ease::OutQuad);
    static Tween Fade(SceneObject& object, float opacity, float seconds, Ease ease = Ease::OutQuad);

    // Of any component with GetColour and SetColour.
    template <class T>
    static Tween Colour(T& target, const lantern::Colour& to, float seconds, Ease ease = Ease::OutQuad)
    {
        static constexpr Property property{ColourChannel,
                                           [](const void* target) -> Values {
                                               const auto& colour = static_cast<const T*>(target)->GetColour();
                                               return {colour.r, colour.g, colour.b, colour.a};
                                           },
                                           [](void* target, const Values& value) {
                                               static_cast<T*>(target)->SetColour(
                                                   {value[0], value[1], value[2], value[3]});
                                           }};
        return Start(target.GetObject(), &target, property, {to.r, to.g, to.b, to.a}, seconds, ease);
    }
    template <class T>
    static Tween Alpha(T& target, float to, float seconds, Ease ease = Ease::OutQuad)
    {
        return Colour(target, target.GetColour().WithAlpha(to), seconds, ease);
    }

    // Calls `set` with values between the two. Each object can have one such tween.
    static Tween Value(SceneObject& owner, float from, float to, float seconds, Ease ease,
                       std::function<void(float)> set);

    // A shake that fades out, with `vibrato` changes of direction a second. For the scale, `strength` is in tenths.
    static Tween ShakePosition(SceneObject& object, float seconds, float strength, float vibrato);
    static Tween ShakeScale(SceneObject& object, float seconds, float strength, float vibrato);

    Tween& OnDone(std::function<void()> function);
    void Stop();
    bool IsRunning() const;

    static bool IsMoving(const SceneObject& object); // a tween changes its position
    static void StopAll(const SceneObject& object);  // of the object and its subtree, before it returns to a pool
    static void Update(double seconds);              // once a frame

    struct DoneAwaiter : Awaiter
    {
        explicit DoneAwaiter(uint64_t id) : id(id) {}
        bool await_ready() const { return !Find(id); }
        template <class Promise>
        bool await_suspend(std::coroutine_handle<Promise> handle)
        {
            if (!Enter(handle))
                return false;
            Scheduler::Get().Suspend(*this);
            SetWaiter(id, this);
            return true;
        }
        void await_resume() const
        {
            if (cancelled)
                SetWaiter(id, nullptr);
            ThrowIfCancelled();
        }
        uint64_t id;
    };
    DoneAwaiter operator co_await() const { return DoneAwaiter(m_id); }

private:
    // Of tweens that share a channel, only the latest one runs.
    enum Channel : unsigned
    {
        X = 1,
        Y = 2,
        Z = 4,
        Width = 8,
        Height = 16,
        OpacityChannel = 32,
        ColourChannel = 64,
        ValueChannel = 128
    };
    using Values = std::array<float, 4>;
    struct Property
    {
        unsigned channels;
        Values (*get)(const void* target);
        void (*set)(void* target, const Values& value);
    };
    struct Properties;
    struct Running;
    struct Registry;

    static Registry& All();
    static Running* Find(uint64_t id);
    static void SetWaiter(uint64_t id, Waiter* waiter);
    static Tween Start(SceneObject& owner, void* target, const Property& property, const Values& to, float seconds,
                       Ease ease);
    static Tween Shake(SceneObject& object, const Property& property, float seconds, float strength, float vibrato);
    static Tween Add(std::unique_ptr<Running> tween);

    uint64_t m_id = 0;
    bool m_done = false; // was finished when the call returned
};

} // namespace lantern
