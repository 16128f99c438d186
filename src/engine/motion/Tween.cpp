#include "engine/motion/Tween.h"

#include <algorithm>
#include <random>
#include <utility>
#include <vector>

namespace lantern {

namespace {

constexpr float AtOnce = 0.0011f;

// The jolts of a shake: each about opposite to the one before, fading out.
std::vector<Vec2> MakeJolts(float seconds, float strength, float vibrato)
{
    static std::minstd_rand random; // only looks depend on it
    std::uniform_real_distribution<float> spread(-90, 90);
    const int count = std::max(2, static_cast<int>(seconds * vibrato));
    std::vector<Vec2> jolts(1);
    float direction = spread(random) * 2;
    for (int i = 0; i < count; ++i) {
        const float left = static_cast<float>(count - i) / static_cast<float>(count);
        jolts.push_back(Transform2D::Rotate(direction).Apply({strength * left, 0}));
        direction += 180 + spread(random);
    }
    jolts.emplace_back();
    return jolts;
}

Vec2 FindJolt(const std::vector<Vec2>& jolts, float part)
{
    const float place = part * static_cast<float>(jolts.size() - 1);
    const size_t before = std::min(static_cast<size_t>(place), jolts.size() - 2);
    const float between = place - static_cast<float>(before);
    return jolts[before] * (1 - between) + jolts[before + 1] * between;
}

} // namespace

// --- what can be changed ---

struct Tween::Properties
{
    static const SceneObject& Read(const void* thing) { return *static_cast<const SceneObject*>(thing); }
    static SceneObject& Write(void* thing) { return *static_cast<SceneObject*>(thing); }
    static Numbers From(const Vec3& value) { return {value.x, value.y, value.z}; }
    static Vec3 To(const Numbers& value) { return {value[0], value[1], value[2]}; }

    static constexpr Property PlaceX{X, [](const void* thing) { return Numbers{Read(thing).GetPosition().x}; },
                                     [](void* thing, const Numbers& value) { Write(thing).SetX(value[0]); }};
    static constexpr Property PlaceY{Y, [](const void* thing) { return Numbers{Read(thing).GetPosition().y}; },
                                     [](void* thing, const Numbers& value) { Write(thing).SetY(value[0]); }};
    static constexpr Property Place{X | Y | Z, [](const void* thing) { return From(Read(thing).GetPosition()); },
                                    [](void* thing, const Numbers& value) { Write(thing).SetPosition(To(value)); }};
    static constexpr Property Size{Width | Height, [](const void* thing) { return From(Read(thing).GetScale()); },
                                   [](void* thing, const Numbers& value) { Write(thing).SetScale(To(value)); }};
    static constexpr Property SizeX{Width, [](const void* thing) { return Numbers{Read(thing).GetScale().x}; },
                                    [](void* thing, const Numbers& value) {
                                        const Vec3& scale = Read(thing).GetScale();
                                        Write(thing).SetScale({value[0], scale.y, scale.z});
                                    }};
    static constexpr Property Opacity{OpacityChannel,
                                      [](const void* thing) { return Numbers{Read(thing).GetOpacity()}; },
                                      [](void* thing, const Numbers& value) { Write(thing).SetOpacity(value[0]); }};
    static constexpr Property Other{ValueChannel, nullptr, nullptr};
};

// --- what runs ---

struct Tween::Running
{
    WeakRef<SceneObject> owner;
    void* thing; // the owner or one of its components
    const Property* property;
    Numbers from;
    Numbers to;
    float seconds;
    lantern::Ease ease = Ease::Linear;
    std::vector<Vec2> jolts;          // of a shake
    std::function<void(float)> value; // of a Value tween

    uint64_t id = 0;
    float elapsed = 0;
    std::function<void()> done;
    Waiter* waiter = nullptr;

    void Apply(float part) const
    {
        Numbers now = from;
        if (!jolts.empty()) {
            const Vec2 jolt = FindJolt(jolts, part);
            now[0] += jolt.x;
            now[1] += jolt.y;
        } else {
            for (size_t i = 0; i < now.size(); ++i)
                now[i] = from[i] * (1 - part) + to[i] * part; // exact at both ends
        }
        if (value)
            value(now[0]);
        else
            property->set(thing, now);
    }
};

// In the order of their start. A finished tween is removed before its callback runs, which may start or stop others.
struct Tween::Registry
{
    std::vector<std::unique_ptr<Running>> running; // with empty places during an update
    std::vector<std::unique_ptr<Running>> ended;   // during an update: one of them may be at work
    uint64_t lastId = 0;
    bool updating = false;

    // Ends all tweens that `matches` names, without their OnDone.
    template <class Matches>
    void Stop(Matches matches)
    {
        std::vector<std::unique_ptr<Running>> stopped;
        for (auto& tween : running)
            if (tween && matches(*tween))
                stopped.push_back(std::move(tween));
        if (stopped.empty())
            return;
        if (!updating)
            std::erase(running, nullptr);
        for (const auto& tween : stopped) {
            if (!tween->jolts.empty() && tween->owner)
                tween->Apply(1);
            if (Waiter* waiter = std::exchange(tween->waiter, nullptr)) {
                waiter->cancelled = true;
                Scheduler::Get().Resume(*waiter);
            }
        }
        if (updating)
            std::ranges::move(stopped, std::back_inserter(ended));
    }
};

Tween::Registry& Tween::All()
{
    static Registry registry;
    return registry;
}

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
    all.Stop([&added](const Running& other) {
        return other.thing == added->thing && (other.property->channels & added->property->channels);
    });
    if (added->property->get)
        added->from = added->property->get(added->thing); // now that a shake has put it back
    Tween tween;
    if (added->seconds < AtOnce) {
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
    const size_t count = all.running.size(); // those started meanwhile begin in the next frame
    for (size_t i = 0; i < count; ++i) {
        Running* tween = all.running[i].get();
        if (!tween)
            continue;
        if (!tween->owner) {
            all.Stop([tween](const Running& other) { return &other == tween; });
            continue;
        }
        tween->elapsed += static_cast<float>(seconds);
        if (tween->elapsed < tween->seconds) {
            tween->Apply(EaseAt(tween->ease, tween->elapsed / tween->seconds));
            continue;
        }
        const auto finished = std::move(all.running[i]);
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
    return std::ranges::any_of(All().running, [&object](const auto& tween) {
        return tween && tween->thing == &object && (tween->property->channels & (X | Y));
    });
}

void Tween::StopAll(const SceneObject& object)
{
    All().Stop([&object](const Running& tween) { return tween.owner && tween.owner->IsWithin(object); });
}

// --- ways to start one ---

Tween Tween::Start(SceneObject& owner, void* thing, const Property& property, const Numbers& to, float seconds,
                   lantern::Ease ease)
{
    return Add(std::make_unique<Running>(
        Running{.owner = owner, .thing = thing, .property = &property, .to = to, .seconds = seconds, .ease = ease}));
}

Tween Tween::MoveX(SceneObject& object, float to, float seconds, lantern::Ease ease)
{
    return Start(object, &object, Properties::PlaceX, {to}, seconds, ease);
}

Tween Tween::MoveY(SceneObject& object, float to, float seconds, lantern::Ease ease)
{
    return Start(object, &object, Properties::PlaceY, {to}, seconds, ease);
}

Tween Tween::Move(SceneObject& object, const Vec3& to, float seconds, lantern::Ease ease)
{
    return Start(object, &object, Properties::Place, Properties::From(to), seconds, ease);
}

Tween Tween::Scale(SceneObject& object, float to, float seconds, lantern::Ease ease)
{
    return Start(object, &object, Properties::Size, {to, to, to}, seconds, ease);
}

Tween Tween::ScaleX(SceneObject& object, float to, float seconds, lantern::Ease ease)
{
    return Start(object, &object, Properties::SizeX, {to}, seconds, ease);
}

Tween Tween::Fade(SceneObject& object, float opacity, float seconds, lantern::Ease ease)
{
    return Start(object, &object, Properties::Opacity, {opacity}, seconds, ease);
}

Tween Tween::Value(SceneObject& owner, float from, float to, float seconds, lantern::Ease ease,
                   std::function<void(float)> set)
{
    return Add(std::make_unique<Running>(Running{.owner = owner,
                                                 .thing = &owner,
                                                 .property = &Properties::Other,
                                                 .from = {from},
                                                 .to = {to},
                                                 .seconds = seconds,
                                                 .ease = ease,
                                                 .value = std::move(set)}));
}

Tween Tween::Shake(SceneObject& object, const Property& property, float seconds, float strength, float vibrato)
{
    return Add(std::make_unique<Running>(Running{.owner = object,
                                                 .thing = &object,
                                                 .property = &property,
                                                 .seconds = seconds,
                                                 .jolts = MakeJolts(seconds, strength, vibrato)}));
}

Tween Tween::ShakePosition(SceneObject& object, float seconds, float strength, float vibrato)
{
    return Shake(object, Properties::Place, seconds, strength, vibrato);
}

Tween Tween::ShakeScale(SceneObject& object, float seconds, float strength, float vibrato)
{
    return Shake(object, Properties::Size, seconds, strength * 0.1f, vibrato);
}

} // namespace lantern
