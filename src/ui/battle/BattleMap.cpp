#include "ui/battle/BattleMap.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene3d/Effect.h"
#include "engine/scene3d/Ground.h"
#include "engine/scene3d/Prop.h"
#include "engine/scene3d/Skyline.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <fstream>
#include <nlohmann/json.hpp>

namespace lantern {

namespace {

Colour ReadColour(const std::string& text)
{
    const auto value = static_cast<unsigned>(std::stoul(text.substr(1), nullptr, 16));
    const auto channel = [](unsigned byte) { return static_cast<float>(byte & 255) / 255; };
    return {channel(value >> 16), channel(value >> 8), channel(value), 1};
}

constexpr float SpriteUnit = 0.01f; // world units per unit of the drawings
constexpr float PropFoot = 0.4f;    // height of the foot above the lower edge of a prop's sprite
constexpr float TownFoot = 0.6f;
constexpr float Horizon = 16.5f; // distance from the middle of the field
constexpr float WeatherSize = 8; // width and depth of the area that one weather effect fills
constexpr float WeatherReach = 16;

void AddProp(SceneObject& parent, const Sprite* sprite, const Vec3& position, float scale, bool hasShadow,
             const Colour& light)
{
    if (!sprite)
        return;
    SceneObject& object = parent.AddChild(sprite->name);
    object.SetPosition(position);
    object.SetScale({scale, std::abs(scale), 1});
    const Vec2 size = sprite->size * SpriteUnit;
    object.AddComponent<Prop>(sprite, Box{{size.x * -0.5f, -PropFoot}, size}, hasShadow).SetColour(light);
}

// The next town, where the ground ends.
void AddTown(SceneObject& parent, const Sprite* sprite, float scale, const Colour& light, const Colour& night)
{
    if (!sprite || scale <= 0)
        return;
    SceneObject& object = parent.AddChild("Town");
    object.SetPosition(Vec3{0, 0, Horizon});
    const Vec2 size = sprite->size * (SpriteUnit * scale);
    object.AddComponent<Skyline>(sprite, Box{{size.x * -0.5f, -TownFoot * scale}, size}, light, night);
}

void AddWeather(SceneObject& parent, const std::string& effect)
{
    for (float z = -WeatherReach; z <= WeatherReach; z += WeatherSize)
        for (float x = -WeatherReach; x <= WeatherReach; x += WeatherSize) {
            SceneObject& object = parent.AddChild(effect);
            object.SetPosition(Vec3{x, 0, z});
            object.AddComponent<Effect>().Play(effect);
        }
}

void AddMap(SceneObject& parent, const nlohmann::json& map, const SpriteAtlas& sprites, const BattleMapVariant& variant)
{
    const auto stretches = map.find("stretches");
    const bool isOnRoad = variant.stretch >= 0 && stretches != map.end() && !stretches->empty();
    const auto find = [&](int number) -> const nlohmann::json& {
        return isOnRoad ? stretches->at(static_cast<size_t>(number) % stretches->size()) : map;
    };
    const nlohmann::json& stretch = find(variant.stretch);
    const nlohmann::json& weatherStretch = find(variant.weatherStretch);
    Colour light;
    if (isOnRoad)
        light = {weatherStretch.at("light").at(0), weatherStretch.at("light").at(1), weatherStretch.at("light").at(2),
                 weatherStretch.at("clear")};

    const Colour night = ReadColour(weatherStretch.at("night"));
    const float size = map.at("size");
    if (const Sprite* ground = sprites.Find("ground"))
        parent.AddChild("Ground").AddComponent<Ground>(ground, Vec2{variant.isMirrored ? -size : size, size}, night,
                                                       light);
    // Props get only half of the tint, because they are near the lamps.
    const auto soften = [](float value) { return std::min(1.0f, (1 + value) / 2); };
    const Colour near{soften(light.r), soften(light.g), soften(light.b)};
    const auto addAll = [&](const nlohmann::json& props) {
        for (const auto& prop : props)
            AddProp(parent, sprites.Find(prop.at("picture").get<std::string>()), {prop.at("x"), 0, prop.at("z")},
                    prop.at("scale"), prop.at("shadow"), near);
    };
    addAll(stretch.at("props"));
    const std::string weather = isOnRoad ? weatherStretch.at("weather") : "";
    if (weather.empty())
        addAll(map.at("air")); // fireflies
    else
        AddWeather(parent, weather);
    if (isOnRoad) {
        const auto& towns = map.at("towns");
        const size_t town = static_cast<size_t>(variant.town) % towns.size();
        AddTown(parent, sprites.Find(towns.at(town).get<std::string>()), stretch.at("town"), near, night);
        addAll(stretch.at("outskirts").at(town));
    }
}

} // namespace

bool BuildBattleMap(SceneObject& parent, std::string_view name, const BattleMapVariant& variant)
{
    const auto file = Paths::Get().assets / "grounds" / "grounds.json";
    try {
        const nlohmann::json maps = nlohmann::json::parse(std::ifstream(file));
        SceneObject& scenery = parent.AddChild("Scenery");
        scenery.SetScale({variant.isMirrored ? -1.0f : 1.0f, 1, 1});
        AddMap(scenery, maps.at(std::string(name)), SpriteAtlas::Get(name), variant);
        return true;
    } catch (const std::exception& error) {
        LogProblem(fmt::format("The map {} in {} can't be read: {}", name, file.string(), error.what()));
        return false;
    }
}

} // namespace lantern
