#include "engine/world/EffectRecipe.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <fmt/format.h>
#include <fstream>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace lantern {

ParticleChannel::ParticleChannel(std::string_view text)
{
    const auto number = [](std::string_view word) { return std::strtof(std::string(word).c_str(), nullptr); };
    while (!text.empty()) {
        const std::string_view word = text.substr(0, text.find(','));
        text.remove_prefix(std::min(text.size(), word.size() + 1));
        const bool even = word.find("//") != std::string_view::npos;
        const size_t gap = word.find(even ? "//" : "..");
        const float low = number(word.substr(0, gap));
        m_keys.push_back({low, gap == std::string_view::npos ? low : number(word.substr(gap + 2)), even});
    }
    if (m_keys.empty())
        m_keys.push_back({0, 0, false});
}

float ParticleChannel::At(float time, float chance, float share) const
{
    const auto key = [&](size_t i) {
        const Key& found = m_keys[std::min(i, m_keys.size() - 1)];
        return found.low + (found.high - found.low) * (found.even ? share : chance);
    };
    if (m_keys.size() == 1)
        return key(0);
    const float place = time * static_cast<float>(m_keys.size() - 1);
    const size_t i = std::min(static_cast<size_t>(place), m_keys.size() - 2);
    const float t = place - static_cast<float>(i);
    const float a = key(i > 0 ? i - 1 : 0);
    const float b = key(i);
    const float c = key(i + 1);
    const float d = key(i + 2);
    return b + t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * b - a - 3 * c + d))) / 2;
}

namespace {

constexpr std::array<const char*, EffectRecipe::ChannelCount> ChannelNames{"x",    "y",    "r",    "a",  "size",
                                                                           "wide", "turn", "seen", "at", "life"};
constexpr std::array<float, EffectRecipe::ChannelCount> Usual{0, 0, 0, 0, 1, 1, 0, 1, 0, 0};

EffectRecipe::Layer ReadLayer(const nlohmann::json& description)
{
    EffectRecipe::Layer layer;
    layer.picture = description.at("picture");
    layer.count = std::clamp(description.value("count", 1), 0, 1000);
    for (const std::string& mark : description.value("marks", std::vector<std::string>())) {
        layer.isFlat |= mark == "flat";
        layer.isBehind |= mark == "back";
        layer.isRound |= mark == "round";
        layer.isLight |= mark == "add";
        layer.pointsOut |= mark == "out";
        layer.staysBack |= mark == "left";
        layer.follows |= mark == "then";
    }
    layer.channels.assign(Usual.begin(), Usual.end());
    for (const auto& [name, keys] : description.at("channels").items()) {
        const auto found = std::ranges::find(ChannelNames, name);
        if (found == ChannelNames.end())
            throw std::runtime_error(fmt::format("there is no channel {}", name));
        layer.channels[found - ChannelNames.begin()] = ParticleChannel(keys.get<std::string>());
    }
    return layer;
}

} // namespace

EffectRecipe::EffectRecipe(const nlohmann::json& description)
    : seconds(description.at("seconds")),
      loops(description.value("loop", false)),
      isRay(description.value("ray", false))
{
    for (const auto& layer : description.at("layers"))
        layers.push_back(ReadLayer(layer));
}

const std::map<std::string, EffectRecipe, std::less<>>& EffectRecipe::GetAll()
{
    static const auto recipes = [] {
        std::map<std::string, EffectRecipe, std::less<>> read;
        const auto file = Paths::Get().assets / "effects.json";
        try {
            const nlohmann::json effects = nlohmann::json::parse(std::ifstream(file));
            for (const auto& [name, description] : effects.items())
                read.try_emplace(name, description);
        } catch (const std::exception& error) {
            LogProblem(fmt::format("The effects in {} can't be read: {}", file.string(), error.what()));
        }
        return read;
    }();
    return recipes;
}

const EffectRecipe* EffectRecipe::Find(std::string_view name)
{
    const auto found = GetAll().find(name);
    if (found != GetAll().end())
        return &found->second;
    LogProblem(fmt::format("There is no effect {}", name));
    return nullptr;
}

} // namespace lantern
