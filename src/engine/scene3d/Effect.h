// Plays a particle effect at its object, in the 3D scene or in a screen: around a unit, on the ground, or in flight.
#pragma once

#include "engine/scene/Geometry.h"
#include "engine/scene3d/Drawable3D.h"
#include "engine/scene3d/EffectDefinition.h"

#include <string_view>
#include <vector>

namespace lantern {

class Effect : public Drawable3D
{
public:
    static constexpr float Unit = 0.005165f; // world units per unit of the drawings

    void Play(std::string_view name);
    void Stop() { m_definition = nullptr; }
    bool IsOver() const;

    void SetSpeed(float factor) { m_speed = factor; }
    void SetLooping(bool loops); // false: existing particles live on until their end
    // For rays: stretches the effect along a line on the ground that begins at its object. `degrees`: around the y
    // axis.
    void SetRay(float degrees, float length);
    const Colour& GetColour() const { return m_colour; }
    void SetColour(const Colour& colour) { m_colour = colour; }

    void OnUpdate() override;
    unsigned GetLayers() const override;
    void DrawLayer(Painter& painter, Layer3D layer, const CameraView* view) override;

private:
    struct Particle
    {
        const Sprite* sprite;
        Layer3D layer;
        Blend blend;
        float opacity;
        Transform2D transform;
    };
    void UpdateParticles();
    Transform2D FindTransform(const EffectDefinition::Emitter& emitter, Vec2 position) const;

    const EffectDefinition* m_definition = nullptr;
    std::vector<const Sprite*> m_sprites; // by emitter
    std::vector<Particle> m_particles;    // of the current frame
    unsigned m_seed = 0;
    double m_time = 0; // a loop may last for days
    float m_speed = 1;
    double m_loopEnd = -1; // time at which looping was switched off; -1: never
    bool m_loops = false;
    float m_rayAngle = 0; // degrees on the ground, 0: to the right
    float m_rayLength = 0;
    Vec3 m_position;
    float m_flightSpeed = 0; // units of the drawings a second
    Colour m_colour;
};

} // namespace lantern
