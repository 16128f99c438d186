// An effect that plays where its object is, in the world or in a screen: around a unit, on the ground, or in flight.
#pragma once

#include "engine/scene/Geometry.h"
#include "engine/world/EffectDefinition.h"
#include "engine/world/WorldDrawable.h"

#include <string_view>
#include <vector>

namespace lantern {

class Effect : public WorldDrawable
{
public:
    static constexpr float Unit = 0.005165f; // of the world, for one of the drawings

    void Play(std::string_view name); // from its beginning
    void Stop() { m_definition = nullptr; }
    bool IsOver() const; // nothing of it is seen any more

    void SetSpeed(float factor) { m_speed = factor; }
    void SetLooping(bool loops); // off: what has begun runs out
    // Along a line on the ground, which begins where the effect is: for rays. Degrees as a unit turns around y.
    void SetRay(float degrees, float length);
    const Colour& GetColour() const { return m_colour; }
    void SetColour(const Colour& colour) { m_colour = colour; }

    void OnUpdate() override;
    unsigned GetLayers() const override;
    void DrawLayer(Painter& painter, WorldLayer layer, const CameraView* view) override;

private:
    struct Particle
    {
        const Sprite* picture;
        WorldLayer layer;
        Blend blend;
        float opacity;
        Transform2D place;
    };
    void Collect();
    Transform2D FindPlace(const EffectDefinition::Emitter& emitter, Vec2 place) const;

    const EffectDefinition* m_definition = nullptr;
    std::vector<const Sprite*> m_pictures; // of the layers
    std::vector<Particle> m_particles;     // of the frame that is drawn
    unsigned m_seed = 0;
    double m_time = 0; // a loop may last for days
    float m_speed = 1;
    double m_loopEnd = -1; // when looping was switched off
    bool m_loops = false;
    float m_rayAngle = 0; // on the ground, 0 to the right
    float m_rayLength = 0;
    Vec3 m_position;
    float m_flight = 0; // units of the drawings a second
    Colour m_colour;
};

} // namespace lantern
