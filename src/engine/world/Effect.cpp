#include "engine/world/Effect.h"

#include "engine/device/Clock.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lantern {

namespace {

constexpr float RayLength = 900; // as rays are drawn

// The same every time for the same particle, 0 to 1.
float Chance(unsigned seed, size_t layer, int particle, int channel)
{
    auto mixed = seed * 0x9E3779B1u + static_cast<unsigned>(layer) * 0x85EBCA77u +
                 static_cast<unsigned>(particle) * 0xC2B2AE3Du + static_cast<unsigned>(channel) * 0x27D4EB2Fu;
    mixed = (mixed ^ (mixed >> 15)) * 0x2C1B3C6Du;
    mixed = (mixed ^ (mixed >> 12)) * 0x297A2D39u;
    return static_cast<float>((mixed ^ (mixed >> 15)) >> 8) / 16777216.0f;
}

// One particle, and its numbers at any part of its life.
struct ParticlePath
{
    const EffectDefinition::Emitter& emitter;
    unsigned seed;
    size_t layerIndex;
    int index;

    float Get(EffectDefinition::Channel channel, float time = 0) const
    {
        return emitter.channels[channel].At(time, Chance(seed, layerIndex, index, channel),
                                            static_cast<float>(index) / static_cast<float>(emitter.count));
    }
    // From the middle of a circle, in the way of the drawings.
    Vec2 GetCircle(float time) const
    {
        const float distance = Get(EffectDefinition::Distance, time);
        if (distance == 0)
            return {};
        const float angle = Get(EffectDefinition::Angle, time) * RadiansPerDegree;
        return {distance * std::cos(angle), distance * std::sin(angle) * (emitter.isRound ? GroundForeshortening : 1)};
    }
};

struct Ending
{
    float time = 0;
    Vec2 place;
};

} // namespace

void Effect::Play(std::string_view name)
{
    static unsigned count = 0;
    m_definition = EffectDefinition::Find(name);
    m_seed = ++count;
    m_time = 0;
    m_loopEnd = -1;
    m_loops = m_definition && m_definition->loops;
    m_flight = 0;
    m_rayLength = 0;
    m_position = GetObject().GetWorldPosition();
    m_pictures.clear();
    if (m_definition)
        for (const EffectDefinition::Emitter& emitter : m_definition->emitters)
            m_pictures.push_back(SpriteAtlas::Get("Effects").Find(emitter.picture));
}

void Effect::SetLooping(bool loops)
{
    if (m_loops && !loops)
        m_loopEnd = m_time;
    m_loops = loops;
}

bool Effect::IsOver() const
{
    return !m_definition || (!m_loops && m_time >= std::max(m_loopEnd, 0.0) + m_definition->seconds);
}

void Effect::SetRay(float degrees, float length)
{
    m_rayAngle = 90 - degrees;
    m_rayLength = length;
}

// Rays are drawn around their middle; the layers that lie flat turn as a whole, of the others only the places do.
Transform2D Effect::FindPlace(const EffectDefinition::Emitter& emitter, Vec2 place) const
{
    if (!m_definition->isRay || m_rayLength <= 0)
        return Transform2D::Translate(place);
    const float length = m_rayLength / Unit;
    const Transform2D ray = Transform2D::Rotate(m_rayAngle) * Transform2D::Translate({length / 2, 0}) *
                            Transform2D::Scale({length / RayLength, 1});
    if (emitter.isFlat)
        return ray * Transform2D::Translate(place);
    const Vec2 foot = ray.Apply({place.x, 0});
    return Transform2D::Translate({foot.x, foot.y * GroundForeshortening + place.y});
}

void Effect::OnUpdate()
{
    const auto seconds = static_cast<float>(Clock::Get().GetDelta());
    m_time += seconds * m_speed;
    const Vec3 position = GetObject().GetWorldPosition();
    if (seconds > 0)
        m_flight = (position - std::exchange(m_position, position)).Length() / seconds / Unit;
}

unsigned Effect::GetLayers() const
{
    if (IsOver())
        return 0;
    return Bit(WorldLayer::Decal) | Bit(WorldLayer::Behind) | Bit(WorldLayer::InFront);
}

void Effect::DrawLayer(Painter& painter, WorldLayer layer, const CameraView*)
{
    if (layer == WorldLayer::Decal) // the first of them
        Collect();
    const Transform2D here = painter.GetTransform() * Transform2D::Scale({Unit, Unit});
    for (const Particle& particle : m_particles) {
        if (particle.layer != layer)
            continue;
        const Vec2 size = particle.picture->size;
        painter.SetTransform(here * particle.place);
        painter.DrawSprite(*particle.picture, {size * -0.5f, size}, m_colour.WithAlpha(m_colour.a * particle.opacity),
                           particle.blend);
    }
}

void Effect::Collect()
{
    m_particles.clear();
    std::vector<Ending> endings;
    for (size_t n = 0; n < m_definition->emitters.size(); ++n) {
        const EffectDefinition::Emitter& emitter = m_definition->emitters[n];
        const std::vector<Ending> before = std::exchange(endings, std::vector<Ending>(emitter.count));
        for (int i = 0; i < emitter.count; ++i) {
            const ParticlePath path{emitter, m_seed, n, i};
            const Ending start = emitter.follows && !before.empty() ? before[i % before.size()] : Ending();
            const float born = start.time + path.Get(EffectDefinition::Birth);
            float life = path.Get(EffectDefinition::Life);
            if (life <= 0)
                life = m_definition->seconds;
            const Vec2 last = path.GetCircle(1);
            endings[i] = {born + life, start.place + last +
                                           Vec2{path.Get(EffectDefinition::X, 1), path.Get(EffectDefinition::Y, 1)}};

            const double sinceBirth = m_time - born;
            const bool isAgain = m_definition->loops && sinceBirth > 0;
            const auto age = static_cast<float>(isAgain ? std::fmod(sinceBirth, m_definition->seconds) : sinceBirth);
            const bool isBornLate = m_loopEnd >= 0 && m_time - age > m_loopEnd;
            if (age < 0 || age > life || isBornLate || !m_pictures[n])
                continue;

            const float time = age / life;
            const Vec2 circle = path.GetCircle(time);
            Vec2 place =
                start.place + circle + Vec2{path.Get(EffectDefinition::X, time), path.Get(EffectDefinition::Y, time)};
            if (emitter.staysBack)
                place.x -= m_flight * age;
            float turn = path.Get(EffectDefinition::Turn, time);
            if (emitter.pointsOut)
                turn += path.Get(EffectDefinition::Angle, time);
            const float size = path.Get(EffectDefinition::Size, time);
            const bool isBehind = emitter.isBehind || (emitter.isRound && circle.y < -1);
            m_particles.push_back(
                {.picture = m_pictures[n],
                 .layer = emitter.isFlat ? WorldLayer::Decal
                          : isBehind     ? WorldLayer::Behind
                                         : WorldLayer::InFront,
                 .blend = emitter.isLight ? Blend::Additive : Blend::Normal,
                 .opacity = std::clamp(path.Get(EffectDefinition::Opacity, time), 0.0f, 1.0f),
                 .place = FindPlace(emitter, {place.x, -place.y}) * Transform2D::Rotate(-turn) *
                          Transform2D::Scale({size * path.Get(EffectDefinition::Width, time), size})});
        }
    }
}

} // namespace lantern
