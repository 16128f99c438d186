#include "engine/world/Place.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/draw/SpriteAtlas.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Ground.h"
#include "engine/world/Prop.h"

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

// The part of the picture of a prop that is around its foot.
constexpr Box PropBox{{-2.4f, -0.4f}, {4.8f, 4.4f}};

void AddPlace(SceneObject& parent, const nlohmann::json& place, const SpriteAtlas& pictures)
{
    const float size = place.at("size");
    if (const Sprite* ground = pictures.Find("ground"))
        parent.AddChild("Ground").AddComponent<Ground>(ground, Vec2{size, size}, ReadColour(place.at("night")));
    for (const auto& prop : place.at("props")) {
        const std::string name = prop.at("picture");
        const Sprite* picture = pictures.Find(name);
        if (!picture)
            continue;
        SceneObject& object = parent.AddChild(name);
        object.SetPosition({prop.at("x"), 0, prop.at("z")});
        object.SetScale(prop.at("scale").get<float>());
        object.AddComponent<Prop>(picture, PropBox, prop.at("shadow"));
    }
}

} // namespace

bool BuildPlace(SceneObject& parent, std::string_view name)
{
    const auto file = Paths::Get().assets / "grounds" / "grounds.json";
    try {
        const nlohmann::json places = nlohmann::json::parse(std::ifstream(file));
        AddPlace(parent, places.at(std::string(name)), SpriteAtlas::Get(name));
        return true;
    } catch (const std::exception& error) {
        LogProblem(fmt::format("The place {} in {} can't be read: {}", name, file.string(), error.what()));
        return false;
    }
}

} // namespace lantern
