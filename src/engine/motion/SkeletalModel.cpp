#include "engine/motion/SkeletalModel.h"

#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/draw/SpriteAtlas.h"

#include <fmt/format.h>
#include <fstream>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <utility>

namespace lantern {

SkeletalModel::SkeletalModel(const Rig& rig, std::string name, const nlohmann::json& description)
    : m_rig(rig),
      m_name(std::move(name)),
      m_atlas(description.at("atlas")),
      m_closeAtlas(description.value("close", m_atlas)),
      m_size(description.value("size", 1.0f)),
      m_shadowWidth(description.value("shadow", 1.0f))
{
    for (const auto& [state, clip] : description.at("clips").items())
        if (const AnimationClip* found = rig.FindClip(clip.get<std::string>()))
            m_clips[state] = found;
    for (const auto& part : description.at("parts")) {
        const int bone = rig.FindBone(part.at("bone").get<std::string>());
        if (bone < 0)
            throw std::runtime_error("a bone is missing");
        m_names.push_back({static_cast<size_t>(bone), part.value("below", false), part.at("picture"),
                           part.value("faces", std::map<std::string, std::string>())});
    }
}

const AnimationClip* SkeletalModel::FindClip(std::string_view name) const
{
    const auto found = m_clips.find(name);
    return found == m_clips.end() ? nullptr : found->second;
}

std::span<const SkeletalModel::Part> SkeletalModel::GetParts(bool close) const
{
    std::vector<Part>& parts = m_parts[close];
    if (!parts.empty())
        return parts;
    const SpriteAtlas& atlas = SpriteAtlas::Get(close ? m_closeAtlas : m_atlas);
    for (const PartNames& names : m_names) {
        Part part{.bone = names.bone, .isAura = names.isAura, .sprite = atlas.Find(names.sprite), .faces = {}};
        for (const auto& [face, sprite] : names.faces)
            part.faces.emplace_back(face, atlas.Find(sprite));
        parts.push_back(std::move(part));
    }
    return parts;
}

const Sprite* SkeletalModel::Part::GetSprite(const std::string& face) const
{
    if (!face.empty())
        for (const auto& [name, faceSprite] : faces)
            if (name == face)
                return faceSprite;
    return sprite;
}

ModelLibrary& ModelLibrary::Get()
{
    static ModelLibrary library;
    return library;
}

ModelLibrary::ModelLibrary()
{
    const auto folder = Paths::Get().assets / "models";
    try {
        m_rig = std::make_unique<Rig>(nlohmann::json::parse(std::ifstream(folder / "rig.json")));
        const nlohmann::json models = nlohmann::json::parse(std::ifstream(folder / "models.json"));
        for (const auto& [name, model] : models.items())
            m_models.try_emplace(name, *m_rig, name, model);
    } catch (const std::exception& error) {
        LogProblem(fmt::format("The models in {} can't be read: {}", folder.string(), error.what()));
    }
}

const SkeletalModel* ModelLibrary::Find(std::string_view name)
{
    const auto found = m_models.find(name);
    if (found != m_models.end())
        return &found->second;
    LogProblem(fmt::format("Unknown model {}", name));
    return nullptr;
}

std::vector<std::string> ModelLibrary::GetNames() const
{
    std::vector<std::string> names;
    for (const auto& [name, model] : m_models)
        names.push_back(name);
    return names;
}

} // namespace lantern
