// What an effect consists of: layers of particles, each with a picture and with numbers that change over its life.
// There is no simulation: where a particle is follows from the time alone.
#pragma once

#include <array>
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

struct Sprite;

// Keys are spread evenly over the life of a particle and joined by a smooth curve. Where they are ranges, each particle
// takes its own part of them: by chance, or dealt out evenly by its number.
struct ParticleCurve
{
    std::vector<std::pair<float, float>> keys;
    bool isEven = false;

    // `time` from 0 to 1.
    float At(float time, float chance, float share) const;
};

struct EffectDefinition
{
    enum Channel
    {
        X,
        Y, // downwards, as in all drawings
        Distance,
        Angle, // of that distance
        Size,
        Width, // times the size
        Turn,
        Opacity,
        Birth,
        Life, // 0: as long as the effect
        ChannelCount
    };
    struct Emitter
    {
        std::string picture;
        int count = 1;
        bool isFlat = false;   // lies on the ground
        bool isBehind = false; // the unit
        bool isRound = false;  // circles the unit
        bool isLight = false;
        bool pointsOut = false;
        bool staysBack = false; // where it was born, while the effect flies on
        bool follows = false;   // begins where and when its twin of the layer above ended
        std::array<ParticleCurve, ChannelCount> channels;
    };

    float seconds = 0;
    bool loops = false;
    bool isRay = false; // is stretched along a line on the ground
    std::vector<Emitter> emitters;

    explicit EffectDefinition(const nlohmann::json& description);

    static const EffectDefinition* Find(std::string_view name); // none when there is no such effect; the log says so
    static const std::map<std::string, EffectDefinition, std::less<>>& GetAll();
};

} // namespace lantern
