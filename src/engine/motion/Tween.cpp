/*
 * Runs all tweens from one registry. Add first stops those that share a channel on the same
 * target, then reads the start value and either finishes the tween at once or registers it. Update
 * advances the registered ones, writes their values through the Property of each, and on the last
 * step calls OnDone before it resumes the awaiting task. A Tween itself holds little more than an
 * id that is looked up when needed, so it may outlive what it started.
 */
#include "engine/motion/Tween.h"

#include <algorithm>
#include <random>
#include <utility>
#include <vector>

namespace lantern {

namespace {

// A little above 0.001, so that a tween of exactly 0.001 s passes the `<` in Add.
constexpr float MaxInstantSeconds = 0.0011f;

// Offsets of a shake: each about opposite to the one before, fading out.
std::vector<Vec2> MakeShake(float seconds, float strength, float vibrato)
{
    static std::minstd_rand random; // doesn't affect the simulation
    std::uniform_real_distribution<float> spread(-90, 90);
    const int count = std::max(2, static_cast<int>(seconds * vibrato));
    // Zero offsets at both ends let the shake begin and end at the start value. 0.5 s with a
    // vibrato of 20 gives 10 offsets between them, the first at full strength and the last at a
    // tenth of it.
    std::vector<Vec2> offsets(1);
    float direction = spread(random) * 2;
    for (int i = 0; i < count; ++i) {
        const float left = static_cast<float>(count - i) / static_cast<float>(count);
        offsets.push_back(Transform2D::Rotate(direction).Apply({strength * left, 0}));
        direction += 180 + spread(random);
    }
    offsets.emplace_back();
    return offsets;
}

Vec2 SampleShake(const std::vector<Vec2>& offsets, float progress)
{
    const float position = progress * static_cast<float>(offsets.size() - 1);
    // At progress 1 the position is the last offset itself. The limit keeps index + 1 inside the
    // list: with 12 offsets the index is 10 and the fraction 1.
    const size_t index = std::min(static_cast<size_t>(position), offsets.size() - 2);
    const float fraction = position - static_cast<float>(index);
    return offsets[index] * (1 - fraction) + offsets[index + 1] * fraction;
}

} // namespace

// --- properties ---

struct Tween::Properties
{
    // The cast is only valid for a pointer that was a SceneObject* when it became void*, so tweens
    // with these properties must pass &object as their target.
    static const SceneObject& Read(const void* target) { return *static_cast<const SceneObject*>(target); }
    static SceneObject& Write(void* target) { return *static_cast<SceneObject*>(target); }
    static Values From(const Vec3& value) { return {value.x, value.y, value.z}; }
    static Vec3 To(const Values& value) { return {value[0], value[1], value[2]}; }

    static constexpr Property PositionX{X, [](const void* target) { return Values{Read(target).GetPosition().x}; },
                                        [](void* target, const Values& value) { Write(target).SetX(value[0]); }};
    static constexpr Property PositionY{Y, [](const void* target) { return Values{Read(target).GetPosition().y}; },
                                        [](void* target, const Values& value) { Write(target).SetY(value[0]); }};
    static constexpr Property Position{X | Y | Z, [](const void* target) { return From(Read(target).GetPosition()); },
                                       [](void* target, const Values& value) { Write(target).SetPosition(To(value)); }};
    static constexpr Property Scaling{Width | Height, [](const void* target) { return From(Read(target).GetScale()); },
                                      [](void* target, const Values& value) { Write(target).SetScale(To(value)); }};
    // Reads the scale again on each write, so that height and depth keep what others have set in
    // the meantime.
    static constexpr Property ScalingX{Width, [](const void* target) { return Values{Read(target).GetScale().x}; },
                                       [](void* target, const Values& value) {
                                           const Vec3& scale = Read(target).GetScale();
                                           Write(target).SetScale({value[0], scale.y, scale.z});
                                       }};
    static constexpr Property Opacity{OpacityChannel,
                                      [](const void* target) { return Values{Read(target).GetOpacity()}; },
                                      [](void* target, const Values& value) { Write(target).SetOpacity(value[0]); }};
    // Without a getter Add keeps the `from` it was given. Without a setter the tween needs a
    // non-empty `value` function, as Apply would otherwise call null.
    static constexpr Property Other{ValueChannel, nullptr, nullptr};
};

// --- running tweens ---

struct Tween::Running
{
    // Tells whether the object still exists. It has to be checked before `target` is used, which
    // is a plain pointer.
    WeakRef<SceneObject> owner;
    void* target; // the owner or one of its components
    // Not owned, so the Property must have static storage.
    const Property* property;
    Values from;
    Values to;
    float seconds;
    lantern::Ease ease = Ease::Linear;
    std::vector<Vec2> offsets;        // of a shake
    std::function<void(float)> value; // of a Value tween

    uint64_t id = 0;
    float elapsed = 0;
    std::function<void()> done;
    Waiter* waiter = nullptr;

    // `progress` is already eased. A shake ignores `to` and adds its offset to the first two
    // values: x and y of a position, width and height of a scale.
    void Apply(float progress) const
    {
        Values now = from;
        if (!offsets.empty()) {
            const Vec2 offset = SampleShake(offsets, progress);
            now[0] += offset.x;
            now[1] += offset.y;
        } else {
            for (size_t i = 0; i < now.size(); ++i)
                now[i] = from[i] * (1 - progress) + to[i] * progress; // exact at both ends
        }
        if (value)
            value(now[0]);
        else
            property->set(target, now);
    }
};

// A finished tween is removed before its callback runs, because that may start or stop others.
struct Tween::Registry
{
    std::vector<std::unique_ptr<Running>> running; // in the order of their start; may contain null during an update
    std::vector<std::unique_ptr<Running>> ended; // kept until the update ends, because one may be running its callback
    uint64_t lastId = 0;
    bool updating = false;

    // Stops all tweens that match, without their OnDone.
    template <class Matches>
    void Stop(Matches matches)
    {
        // Matches are moved out before anything else happens, so the list is no longer being
        // walked when shakes are restored and waiters resumed below.
        std::vector<std::unique_ptr<Running>> stopped;
        for (auto& tween : running)
            if (tween && matches(*tween))
                stopped.push_back(std::move(tween));
        if (stopped.empty())
            return;
        // During an update the empty places stay, because erasing them would shift the indices
        // that Update is counting through. It erases them itself at the end.
        if (!updating)
            std::erase(running, nullptr);
        for (const auto& tween : stopped) {
            // The last offset is zero, so this writes the start value back. Other tweens leave
            // their object where it is.
            if (!tween->offsets.empty() && tween->owner)
                tween->Apply(1);
            // Taken out first so that it is resumed once, and marked before Resume because
            // await_resume looks at the mark.
            if (Waiter* waiter = std::exchange(tween->waiter, nullptr)) {
                waiter->cancelled = true;
                Scheduler::Get().Resume(*waiter);
            }
        }
        // The `set` function of a Value tween may stop its own tween. Destroying it here would
        // destroy that function while it runs.
        if (updating)
            std::ranges::move(stopped, std::back_inserter(ended));
    }
};

Tween::Registry& Tween::All()
{
    static Registry registry;
    return registry;
}

// Ids start at 1, so the 0 of an instant or default Tween finds nothing. A tween that is finishing
// has already left the list and isn't found from its own OnDone.
Tween::Running* Tween::Find(uint64_t id)
{
    for (const auto& tween : All().running)
        if (tween && tween->id == id)
            return tween.get();
    return nullptr;
}

void Tween::SetWaiter(uint64_t id, Waiter* waiter)
{
    if (Running* tween = Find(id))
        tween->waiter = waiter;
}

Tween Tween::Add(std::unique_ptr<Running> added)
{
    Registry& all = All();
    // Move has the channels 1 | 2 | 4 and so replaces a MoveX with channel 1, while MoveX and
    // MoveY (1 & 2 = 0) run side by side.
    all.Stop([&added](const Running& other) {
        return other.target == added->target && (other.property->channels & added->property->channels);
    });
    if (added->property->get)
        added->from = added->property->get(added->target); // after Stop, which restores the value before a shake
    Tween tween;
    // Never enters the registry and keeps the id 0; m_done lets OnDone call its function right
    // away.
    if (added->seconds < MaxInstantSeconds) {
        added->Apply(EaseAt(added->ease, 1));
        tween.m_done = true;
        return tween;
    }
    tween.m_id = added->id = ++all.lastId;
    all.running.push_back(std::move(added));
    return tween;
}

void Tween::Update(double seconds)
{
    Registry& all = All();
    all.updating = true;
    const size_t count = all.running.size(); // those that are added by callbacks start in the next frame
    // Goes by index, because a callback may start a tween and make the vector reallocate. The
    // Running objects are allocated singly, so `tween` stays valid.
    for (size_t i = 0; i < count; ++i) {
        Running* tween = all.running[i].get();
        if (!tween)
            continue;
        // Ends through Stop so that a waiting task is cancelled too. The target isn't touched any
        // more.
        if (!tween->owner) {
            all.Stop([tween](const Running& other) { return &other == tween; });
            continue;
        }
        tween->elapsed += static_cast<float>(seconds);
        if (tween->elapsed < tween->seconds) {
            tween->Apply(EaseAt(tween->ease, tween->elapsed / tween->seconds));
            continue;
        }
        // Leaves null in the list, so a callback that starts a tween on the same property doesn't
        // stop this one. The local pointer keeps it alive until the callback and the waiter are
        // dealt with.
        const auto finished = std::move(all.running[i]);
        // Writes the end value itself, however far the frame went past the end; the excess time is
        // dropped.
        finished->Apply(EaseAt(finished->ease, 1));
        if (finished->done)
            finished->done();
        if (Waiter* waiter = std::exchange(finished->waiter, nullptr))
            Scheduler::Get().Resume(*waiter);
    }
    all.updating = false;
    std::erase(all.running, nullptr);
    all.ended.clear();
}

// A second function replaces the first. If the tween was stopped, or finished in an update, the
// function is dropped without a call.
Tween& Tween::OnDone(std::function<void()> function)
{
    if (m_done)
        function();
    else if (Running* tween = Find(m_id))
        tween->done = std::move(function);
    return *this;
}

void Tween::Stop()
{
    All().Stop([this](const Running& tween) { return tween.id == m_id; });
}

bool Tween::IsRunning() const
{
    return Find(m_id) != nullptr;
}

bool Tween::IsMoving(const SceneObject& object)
{
    // Position shakes count as well, since they use the same channels.
    return std::ranges::any_of(All().running, [&object](const auto& tween) {
        return tween && tween->target == &object && (tween->property->channels & (X | Y));
    });
}

void Tween::StopAll(const SceneObject& object)
{
    // Compares owners rather than targets, so colour tweens of components are included. Tweens
    // whose owner is gone are left for the next Update.
    All().Stop([&object](const Running& tween) { return tween.owner && tween.owner->IsWithin(object); });
}

// --- starting tweens ---

Tween Tween::Start(SceneObject& owner, void* target, const Property& property, const Values& to, float seconds,
                   lantern::Ease ease)
{
    // `from` stays zero here; Add fills it in through the getter.
    return Add(std::make_unique<Running>(
        Running{.owner = owner, .target = target, .property = &property, .to = to, .seconds = seconds, .ease = ease}));
}

Tween Tween::MoveX(SceneObject& object, float to, float seconds, lantern::Ease ease)
{
    return Start(object, &object, Properties::PositionX, {to}, seconds, ease);
}

Tween Tween::MoveY(SceneObject& object, float to, float seconds, lantern::Ease ease)
{
    return Start(object, &object, Properties::PositionY, {to}, seconds, ease);
}

Tween Tween::Move(SceneObject& object, const Vec3& to, float seconds, lantern::Ease ease)
{
    return Start(object, &object, Properties::Position, Properties::From(to), seconds, ease);
}

Tween Tween::Scale(SceneObject& object, float to, float seconds, lantern::Ease ease)
{
    return Start(object, &object, Properties::Scaling, {to, to, to}, seconds, ease);
}

Tween Tween::ScaleX(SceneObject& object, float to, float seconds, lantern::Ease ease)
{
    return Start(object, &object, Properties::ScalingX, {to}, seconds, ease);
}

Tween Tween::Fade(SceneObject& object, float opacity, float seconds, lantern::Ease ease)
{
    return Start(object, &object, Properties::Opacity, {opacity}, seconds, ease);
}

Tween Tween::Value(SceneObject& owner, float from, float to, float seconds, lantern::Ease ease,
                   std::function<void(float)> set)
{
    // `set` isn't called with `from` at the start: its first call comes from the next Update, or
    // from Add with the end value if the tween is instant.
    return Add(std::make_unique<Running>(Running{.owner = owner,
                                                 .target = &owner,
                                                 .property = &Properties::Other,
                                                 .from = {from},
                                                 .to = {to},
                                                 .seconds = seconds,
                                                 .ease = ease,
                                                 .value = std::move(set)}));
}

Tween Tween::Shake(SceneObject& object, const Property& property, float seconds, float strength, float vibrato)
{
    // The ease stays linear, as the offsets already fade out by themselves.
    return Add(std::make_unique<Running>(Running{.owner = object,
                                                 .target = &object,
                                                 .property = &property,
                                                 .seconds = seconds,
                                                 .offsets = MakeShake(seconds, strength, vibrato)}));
}

Tween Tween::ShakePosition(SceneObject& object, float seconds, float strength, float vibrato)
{
    return Shake(object, Properties::Position, seconds, strength, vibrato);
}

Tween Tween::ShakeScale(SceneObject& object, float seconds, float strength, float vibrato)
{
    // A strength of 2 gives a first offset 0.2 long, so a scale of 1 stays between 0.8 and 1.2.
    return Shake(object, Properties::Scaling, seconds, strength * 0.1f, vibrato);
}

} // namespace lantern
