#include "engine/world/BattleMap.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Effect.h"
#include "engine/world/Ground.h"
#include "engine/world/Prop.h"
#include "engine/world/Skyline.h"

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
    const auto part = [](unsigned byte) { return static_cast<float>(byte & 255) / 255; };
    return {part(value >> 16), part(value >> 8), part(value), 1};
}

constexpr float PictureUnit = 0.01f; // of the world
constexpr float BelowFoot = 0.4f;    // so much of the picture of a prop
constexpr float BelowTown = 0.6f;    // and of a town
constexpr float Horizon = 16.5f; // for a camera in the middle of the field; it stands further back and sees it nearer
constexpr float WeatherSize = 8; // an effect of the weather fills so many units each way
constexpr float WeatherReach = 16;

void AddProp(SceneObject& parent, const Sprite* picture, const Vec3& place, float scale, bool hasShadow,
             const Colour& light)
{
    if (!picture)
        return;
    SceneObject& object = parent.AddChild(picture->name);
    object.SetPosition(place);
    object.SetScale({scale, std::abs(scale), 1});
    const Vec2 size = picture->size * PictureUnit;
    object.AddComponent<Prop>(picture, Box{{size.x * -0.5f, -BelowFoot}, size}, hasShadow).SetColour(light);
}

// The next town, where the ground ends.
void AddTown(SceneObject& parent, const Sprite* picture, float scale, const Colour& light, const Colour& night)
{
    if (!picture || scale <= 0)
        return;
    SceneObject& object = parent.AddChild("Town");
    object.SetPosition(Vec3{0, 0, Horizon});
    const Vec2 size = picture->size * (PictureUnit * scale);
    object.AddComponent<Skyline>(picture, Box{{size.x * -0.5f, -BelowTown * scale}, size}, light, night);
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

void AddPlace(SceneObject& parent, const nlohmann::json& place, const SpriteAtlas& pictures,
              const BattleMapVariant& variant)
{
    const auto stretches = place.find("stretches");
    const bool isOnRoad = variant.stretch >= 0 && stretches != place.end() && !stretches->empty();
    const auto find = [&](int number) -> const nlohmann::json& {
        return isOnRoad ? stretches->at(static_cast<size_t>(number) % stretches->size()) : place;
    };
    const nlohmann::json& wayside = find(variant.stretch);
    const nlohmann::json& air = find(variant.air);
    Colour light;
    if (isOnRoad)
        light = {air.at("light").at(0), air.at("light").at(1), air.at("light").at(2), air.at("clear")};

    const float size = place.at("size");
    if (const Sprite* ground = pictures.Find("ground"))
        parent.AddChild("Ground").AddComponent<Ground>(ground, Vec2{variant.isMirrored ? -size : size, size},
                                                       ReadColour(air.at("night")), light);
    // What stands there is nearer to the lamps: it takes half of the light.
    const auto soften = [](float tone) { return std::min(1.0f, (1 + tone) / 2); };
    const Colour near{soften(light.r), soften(light.g), soften(light.b)};
    const auto addAll = [&](const nlohmann::json& props) {
        for (const auto& prop : props)
            AddProp(parent, pictures.Find(prop.at("picture").get<std::string>()), {prop.at("x"), 0, prop.at("z")},
                    prop.at("scale"), prop.at("shadow"), near);
    };
    addAll(wayside.at("props"));
    const std::string weather = isOnRoad ? air.at("weather") : "";
    if (weather.empty())
        addAll(place.at("air")); // fireflies
    else
        AddWeather(parent, weather);
    if (isOnRoad) {
        const auto& towns = place.at("towns");
        const size_t town = static_cast<size_t>(variant.town) % towns.size();
        AddTown(parent, pictures.Find(towns.at(town).get<std::string>()), wayside.at("town"), near,
                ReadColour(air.at("night")));
        addAll(wayside.at("outskirts").at(town));
    }
}

} // namespace

bool BuildBattleMap(SceneObject& parent, std::string_view name, const BattleMapVariant& variant)
{
    const auto file = Paths::Get().assets / "grounds" / "grounds.json";
    try {
        const nlohmann::json places = nlohmann::json::parse(std::ifstream(file));
        SceneObject& way = parent.AddChild("Way");
        way.SetScale({variant.isMirrored ? -1.0f : 1.0f, 1, 1});
        AddPlace(way, places.at(std::string(name)), SpriteAtlas::Get(name), variant);
        return true;
    } catch (const std::exception& error) {
        LogProblem(fmt::format("The map {} in {} can't be read: {}", name, file.string(), error.what()));
        return false;
    }
}

} // namespace lantern
