// Skeletal animation models of heroes, monsters, bosses and pets: sprites attached to bones, and animation clips.
#pragma once

#include "engine/motion/Rig.h"

#include <array>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

struct Sprite;

class SkeletalModel
{
public:
    SkeletalModel(const Rig& rig, std::string name, const nlohmann::json& description);

    struct Part
    {
        size_t bone = 0;
        bool isAura = false; // drawn below all bodies
        const Sprite* sprite = nullptr;
        std::vector<std::pair<std::string, const Sprite*>> faces; // replace the sprite while this face is shown

        const Sprite* GetSprite(const std::string& face) const;
    };

    const std::string& GetName() const { return m_name; }
    const Rig& GetRig() const { return m_rig; }
    float GetUnit() const { return m_rig.GetUnit() * m_size; }  // world units per unit of its drawings
    float GetShadowWidth() const { return m_shadowWidth; }      // relative to a hero's
    const AnimationClip* FindClip(std::string_view name) const; // by its state, such as "Run"
    // From back to front. `close`: with the sharper sprites for large models on screens.
    std::span<const Part> GetParts(bool close) const;

private:
    const Rig& m_rig;
    std::string m_name;
    std::string m_atlas;
    std::string m_closeAtlas;
    float m_size = 1;
    float m_shadowWidth = 1;
    std::map<std::string, const AnimationClip*, std::less<>> m_clips;
    // Sprites are looked up when the model is first drawn.
    struct PartNames
    {
        size_t bone;
        bool isAura;
        std::string sprite;
        std::map<std::string, std::string> faces;
    };
    std::vector<PartNames> m_names;
    mutable std::array<std::vector<Part>, 2> m_parts;
};

// All models, by their names in the tables.
class ModelLibrary
{
public:
    static ModelLibrary& Get();

    // An unknown name is logged and returns null.
    const SkeletalModel* Find(std::string_view name);
    std::vector<std::string> GetNames() const;

private:
    ModelLibrary();

    std::unique_ptr<Rig> m_rig;
    std::map<std::string, SkeletalModel, std::less<>> m_models;
};

} // namespace lantern
