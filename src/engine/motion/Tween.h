// Moves, sizes and colours things over time.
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

    // Colours of texts, images, figures: of every component that has one.
    template <class T>
    static Tween Colour(T& thing, const lantern::Colour& to, float seconds, Ease ease = Ease::OutQuad)
    {
        static constexpr Property property{ColourChannel,
                                           [](const void* thing) -> Numbers {
                                               const auto& colour = static_cast<const T*>(thing)->GetColour();
                                               return {colour.r, colour.g, colour.b, colour.a};
                                           },
                                           [](void* thing, const Numbers& value) {
                                               static_cast<T*>(thing)->SetColour(
                                                   {value[0], value[1], value[2], value[3]});
                                           }};
        return Start(thing.GetObject(), &thing, property, {to.r, to.g, to.b, to.a}, seconds, ease);
    }
    template <class T>
    static Tween Alpha(T& thing, float to, float seconds, Ease ease = Ease::OutQuad)
    {
        return Colour(thing, thing.GetColour().WithAlpha(to), seconds, ease);
    }

    // Anything else: calls `set` with values between the two. Each object has one such tween.
    static Tween Value(SceneObject& owner, float from, float to, float seconds, Ease ease,
                       std::function<void(float)> set);

    // Rattles a thing, weaker and weaker, with `vibrato` jolts a second. Of a size the strength is counted in tenths.
    static Tween ShakePosition(SceneObject& object, float seconds, float strength, float vibrato);
    static Tween ShakeScale(SceneObject& object, float seconds, float strength, float vibrato);

    Tween& OnDone(std::function<void()> function);
    void Stop();
    bool IsRunning() const;

    static bool IsMoving(const SceneObject& object); // a tween changes its position
    static void StopAll(const SceneObject& object);  // on the object and all below it: for what goes back to a pool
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
    // What is changed; tweens that share one can't run side by side.
    enum Channel : unsigned
    {
        X = 1,
        Y = 2,
        Z = 4,
        Place = X | Y | Z,
        Width = 8,
        Height = 16,
        Size = Width | Height,
        OpacityChannel = 32,
        ColourChannel = 64,
        ValueChannel = 128
    };
    using Numbers = std::array<float, 4>;
    struct Property
    {
        unsigned channels;
        Numbers (*get)(const void* thing);
        void (*set)(void* thing, const Numbers& value);
    };
    struct Properties;
    struct Running;
    struct Registry;

    static Registry& All();
    static Running* Find(uint64_t id);
    static void SetWaiter(uint64_t id, Waiter* waiter);
    static Tween Start(SceneObject& owner, void* thing, const Property& property, const Numbers& to, float seconds,
                       Ease ease);
    static Tween Shake(SceneObject& object, const Property& property, float seconds, float strength, float vibrato);
    static Tween Add(std::unique_ptr<Running> tween);

    uint64_t m_id = 0;
    bool m_done = false; // it was over when the call returned
};

} // namespace lantern
