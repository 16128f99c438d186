// Definition of a particle effect: emitters, and curves for the properties of their particles. Particles aren't
// simulated: their state follows from the time alone.
#pragma once

#include <array>
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

struct Sprite;

// Evenly spaced keys over the life of a particle, interpolated by a Catmull-Rom spline. A key can be a range, from
// which each particle has its own value: random, or evenly distributed.
struct ParticleCurve
{
    std::vector<std::pair<float, float>> keys;
    bool isEven = false; // distributed evenly

    // All from 0 to 1. Selects the value from the ranges by `random`, or by `share` if the curve is even.
    float At(float time, float random, float share) const;
};

struct EffectDefinition
{
    enum Channel
    {
        X,
        Y,        // downwards
        Distance, // polar coordinates, added to X and Y
        Angle,
        Size,
        Width, // factor of the size
        Rotation,
        Opacity,
        Birth,
        Life, // seconds; 0: as long as the effect
        ChannelCount
    };
    struct Emitter
    {
        std::string sprite;
        int count = 1;              // of particles
        bool isFlat = false;        // on the ground
        bool isBehind = false;      // the unit
        bool isOrbiting = false;    // around the unit, on the ground
        bool isAdditive = false;    // blending
        bool facesOutwards = false; // rotated by Angle
        bool isLeftBehind = false;  // particles don't move with a flying effect
        bool follows = false;       // each particle begins where and when that of the previous emitter ended
        std::array<ParticleCurve, ChannelCount> channels;
    };

    float seconds = 0;
    bool loops = false;
    bool isRay = false; // stretched along a line on the ground
    std::vector<Emitter> emitters;

    explicit EffectDefinition(const nlohmann::json& description);

    static const EffectDefinition* Find(std::string_view name); // an unknown name is logged and returns null
    static const std::map<std::string, EffectDefinition, std::less<>>& GetAll();
};

} // namespace lantern
