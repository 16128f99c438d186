#include "engine/scene3d/EffectDefinition.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <fstream>
#include <nlohmann/json.hpp>

namespace lantern {

float ParticleCurve::At(float time, float random, float share) const
{
    const float selected = isEven ? share : random;
    const auto key = [&](size_t i) {
        const auto& [low, high] = keys[std::min(i, keys.size() - 1)];
        return low + (high - low) * selected;
    };
    if (keys.size() == 1)
        return key(0);
    const float position = time * static_cast<float>(keys.size() - 1);
    const size_t i = std::min(static_cast<size_t>(position), keys.size() - 2);
    const float t = position - static_cast<float>(i);
    const float a = key(i > 0 ? i - 1 : 0);
    const float b = key(i);
    const float c = key(i + 1);
    const float d = key(i + 2);
    return b + t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * b - a - 3 * c + d))) / 2;
}

namespace {

struct ChannelName
{
    const char* name;
    float defaultValue;
};

constexpr std::array<ChannelName, EffectDefinition::ChannelCount> ChannelNames{{{"x", 0},
                                                                                {"y", 0},
                                                                                {"r", 0},
                                                                                {"a", 0},
                                                                                {"size", 1},
                                                                                {"wide", 1},
                                                                                {"turn", 0},
                                                                                {"seen", 1},
                                                                                {"at", 0},
                                                                                {"life", 0}}};

ParticleCurve ReadChannel(const nlohmann::json& emitter, const ChannelName& channel)
{
    ParticleCurve read;
    if (const auto keys = emitter.find(channel.name); keys != emitter.end())
        for (const auto& key : *keys)
            read.keys.emplace_back(key.is_array() ? key.at(0) : key, key.is_array() ? key.at(1) : key);
    if (read.keys.empty())
        read.keys.emplace_back(channel.defaultValue, channel.defaultValue);
    const auto even = emitter.value("even", std::vector<std::string>());
    read.isEven = std::ranges::find(even, channel.name) != even.end();
    return read;
}

EffectDefinition::Emitter ReadEmitter(const nlohmann::json& emitter)
{
    EffectDefinition::Emitter read{.sprite = emitter.at("picture"),
                                   .count = std::clamp(emitter.value("count", 1), 0, 1000),
                                   .isFlat = emitter.value("flat", false),
                                   .isBehind = emitter.value("back", false),
                                   .isOrbiting = emitter.value("round", false),
                                   .isAdditive = emitter.value("add", false),
                                   .facesOutwards = emitter.value("out", false),
                                   .isLeftBehind = emitter.value("left", false),
                                   .follows = emitter.value("then", false)};
    for (size_t i = 0; i < ChannelNames.size(); ++i)
        read.channels[i] = ReadChannel(emitter, ChannelNames[i]);
    return read;
}

} // namespace

EffectDefinition::EffectDefinition(const nlohmann::json& description)
    : seconds(description.at("seconds")),
      loops(description.value("loop", false)),
      isRay(description.value("ray", false))
{
    for (const auto& emitter : description.at("layers"))
        emitters.push_back(ReadEmitter(emitter));
}

const std::map<std::string, EffectDefinition, std::less<>>& EffectDefinition::GetAll()
{
    static const auto definitions = [] {
        std::map<std::string, EffectDefinition, std::less<>> read;
        const auto file = Paths::Get().assets / "effects" / "effects.json";
        try {
            const nlohmann::json effects = nlohmann::json::parse(std::ifstream(file));
            for (const auto& [name, description] : effects.items())
                read.try_emplace(name, description);
        } catch (const std::exception& error) {
            LogProblem(fmt::format("The effects in {} can't be read: {}", file.string(), error.what()));
        }
        return read;
    }();
    return definitions;
}

const EffectDefinition* EffectDefinition::Find(std::string_view name)
{
    const auto found = GetAll().find(name);
    if (found != GetAll().end())
        return &found->second;
    LogProblem(fmt::format("Unknown effect {}", name));
    return nullptr;
}

} // namespace lantern
