#include "engine/scene3d/Effect.h"

#include "engine/device/Clock.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lantern {

namespace {

constexpr float DrawnRayLength = 900;

// Hash of its arguments as a number from 0 to 1: the same in each frame.
float GetRandom(unsigned seed, size_t emitter, int particle, int channel)
{
    auto mixed = seed * 0x9E3779B1u + static_cast<unsigned>(emitter) * 0x85EBCA77u +
                 static_cast<unsigned>(particle) * 0xC2B2AE3Du + static_cast<unsigned>(channel) * 0x27D4EB2Fu;
    mixed = (mixed ^ (mixed >> 15)) * 0x2C1B3C6Du;
    mixed = (mixed ^ (mixed >> 12)) * 0x297A2D39u;
    return static_cast<float>((mixed ^ (mixed >> 15)) >> 8) / 16777216.0f;
}

// The properties of one particle at any time of its life, 0 to 1.
struct ParticleState
{
    const EffectDefinition::Emitter& emitter;
    unsigned seed;
    size_t emitterIndex;
    int index;

    float Get(EffectDefinition::Channel channel, float time = 0) const
    {
        return emitter.channels[channel].At(time, GetRandom(seed, emitterIndex, index, channel),
                                            static_cast<float>(index) / static_cast<float>(emitter.count));
    }
    // Offset by polar coordinates.
    Vec2 GetPolarOffset(float time) const
    {
        const float distance = Get(EffectDefinition::Distance, time);
        if (distance == 0)
            return {};
        const float angle = Get(EffectDefinition::Angle, time) * RadiansPerDegree;
        return {distance * std::cos(angle),
                distance * std::sin(angle) * (emitter.isOrbiting ? GroundForeshortening : 1)};
    }
};

struct ParticleEnd
{
    float time = 0;
    Vec2 position;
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
    m_flightSpeed = 0;
    m_rayLength = 0;
    m_position = GetObject().GetWorldPosition();
    m_sprites.clear();
    if (m_definition)
        for (const EffectDefinition::Emitter& emitter : m_definition->emitters)
            m_sprites.push_back(SpriteAtlas::Get("Effects").Find(emitter.sprite));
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

// Rays are drawn around their middle. Flat particles are stretched with the ray; of others, only the positions are.
Transform2D Effect::FindTransform(const EffectDefinition::Emitter& emitter, Vec2 position) const
{
    if (!m_definition->isRay || m_rayLength <= 0)
        return Transform2D::Translate(position);
    const float length = m_rayLength / Unit;
    const Transform2D ray = Transform2D::Rotate(m_rayAngle) * Transform2D::Translate({length / 2, 0}) *
                            Transform2D::Scale({length / DrawnRayLength, 1});
    if (emitter.isFlat)
        return ray * Transform2D::Translate(position);
    const Vec2 foot = ray.Apply({position.x, 0});
    return Transform2D::Translate({foot.x, foot.y * GroundForeshortening + position.y});
}

void Effect::OnUpdate()
{
    const auto seconds = static_cast<float>(Clock::Get().GetDelta());
    m_time += seconds * m_speed;
    const Vec3 position = GetObject().GetWorldPosition();
    if (seconds > 0)
        m_flightSpeed = (position - std::exchange(m_position, position)).Length() / seconds / Unit;
}

unsigned Effect::GetLayers() const
{
    if (IsOver())
        return 0;
    return Bit(Layer3D::Decal) | Bit(Layer3D::Behind) | Bit(Layer3D::InFront);
}

void Effect::DrawLayer(Painter& painter, Layer3D layer, const CameraView*)
{
    if (layer == Layer3D::Decal) // the first layer
        UpdateParticles();
    const Transform2D origin = painter.GetTransform() * Transform2D::Scale({Unit, Unit});
    for (const Particle& particle : m_particles) {
        if (particle.layer != layer)
            continue;
        const Vec2 size = particle.sprite->size;
        painter.SetTransform(origin * particle.transform);
        painter.DrawSprite(*particle.sprite, {size * -0.5f, size}, m_colour.WithAlpha(m_colour.a * particle.opacity),
                           particle.blend);
    }
}

void Effect::UpdateParticles()
{
    m_particles.clear();
    std::vector<ParticleEnd> ends;
    for (size_t n = 0; n < m_definition->emitters.size(); ++n) {
        const EffectDefinition::Emitter& emitter = m_definition->emitters[n];
        const std::vector<ParticleEnd> previousEnds = std::exchange(ends, std::vector<ParticleEnd>(emitter.count));
        for (int i = 0; i < emitter.count; ++i) {
            const ParticleState state{emitter, m_seed, n, i};
            const ParticleEnd start =
                emitter.follows && !previousEnds.empty() ? previousEnds[i % previousEnds.size()] : ParticleEnd();
            const float born = start.time + state.Get(EffectDefinition::Birth);
            float life = state.Get(EffectDefinition::Life);
            if (life <= 0)
                life = m_definition->seconds;
            const Vec2 last = state.GetPolarOffset(1);
            ends[i] = {born + life, start.position + last +
                                        Vec2{state.Get(EffectDefinition::X, 1), state.Get(EffectDefinition::Y, 1)}};

            const double sinceBirth = m_time - born;
            const bool isAgain = m_definition->loops && sinceBirth > 0;
            const auto age = static_cast<float>(isAgain ? std::fmod(sinceBirth, m_definition->seconds) : sinceBirth);
            const bool isBornLate = m_loopEnd >= 0 && m_time - age > m_loopEnd;
            if (age < 0 || age > life || isBornLate || !m_sprites[n])
                continue;

            const float time = age / life;
            const Vec2 offset = state.GetPolarOffset(time);
            Vec2 position = start.position + offset +
                            Vec2{state.Get(EffectDefinition::X, time), state.Get(EffectDefinition::Y, time)};
            if (emitter.isLeftBehind)
                position.x -= m_flightSpeed * age;
            float rotation = state.Get(EffectDefinition::Rotation, time);
            if (emitter.facesOutwards)
                rotation += state.Get(EffectDefinition::Angle, time);
            const float size = state.Get(EffectDefinition::Size, time);
            const bool isBehind = emitter.isBehind || (emitter.isOrbiting && offset.y < -1);
            m_particles.push_back(
                {.sprite = m_sprites[n],
                 .layer = emitter.isFlat ? Layer3D::Decal
                          : isBehind     ? Layer3D::Behind
                                         : Layer3D::InFront,
                 .blend = emitter.isAdditive ? Blend::Additive : Blend::Normal,
                 .opacity = std::clamp(state.Get(EffectDefinition::Opacity, time), 0.0f, 1.0f),
                 .transform = FindTransform(emitter, {position.x, -position.y}) * Transform2D::Rotate(-rotation) *
                              Transform2D::Scale({size * state.Get(EffectDefinition::Width, time), size})});
        }
    }
}

} // namespace lantern
