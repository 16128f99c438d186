// What heroes, monsters, bosses and pets are made of: pictures that hang on bones, and the clips that each of them
// plays.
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
        const Sprite* picture = nullptr;
        std::vector<std::pair<std::string, const Sprite*>> faces; // in place of the picture

        const Sprite* Find(const std::string& face) const;
    };

    const std::string& GetName() const { return m_name; }
    const Rig& GetRig() const { return m_rig; }
    float GetUnit() const { return m_rig.GetUnit() * m_size; }  // of the world, for one of its drawings
    float GetShadow() const { return m_shadow; }                // its width; that of a hero is 1
    const AnimationClip* FindClip(std::string_view name) const; // "Run": the one that fits how it moves
    // From back to front. Figures that fill a screen have sharper pictures than those in a battle.
    std::span<const Part> GetParts(bool close) const;

private:
    const Rig& m_rig;
    std::string m_name;
    std::string m_atlas;
    std::string m_closeAtlas;
    float m_size = 1;
    float m_shadow = 1;
    std::map<std::string, const AnimationClip*, std::less<>> m_clips;
    // Pictures are looked up when it is drawn for the first time: a fight without a window needs none.
    struct PartNames
    {
        size_t bone;
        bool isAura;
        std::string picture;
        std::map<std::string, std::string> faces;
    };
    std::vector<PartNames> m_names;
    mutable std::array<std::vector<Part>, 2> m_parts;
};

// All models, by the names that the tables use.
class ModelLibrary
{
public:
    static ModelLibrary& Get();

    // None when there is no such model; the log says so.
    const SkeletalModel* Find(std::string_view name);
    std::vector<std::string> GetNames() const;

private:
    ModelLibrary();

    std::unique_ptr<Rig> m_rig;
    std::map<std::string, SkeletalModel, std::less<>> m_models;
};

} // namespace lantern
