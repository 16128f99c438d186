// What flashes, smokes and flies in a battle for a moment: on a unit, on the ground, or from one unit to another.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Geometry.h"

#include <string>
#include <string_view>
#include <vector>

namespace lantern {

class Effect;
struct SkillMarker;

class BattleEffects : public Component
{
public:
    // At the place of an object, and with it for as long as it is shown. `bRight`: the way in which it strikes;
    // `bOneOfMany`: dimmed and limited in number, because many units do the same all the time.
    void ShowOn(std::string_view name, const SceneObject& unit, bool bRight, bool bOneOfMany);
    void ShowOver(std::string_view name, const SkillMarker& area); // rays lie along theirs
    void ShowProjectile(std::string_view name, const Vec3& from, const Vec3& to);
    void Clear();

    void OnLateUpdate() override; // once all units have moved

private:
    struct Entry
    {
        Effect* effect;
        std::string name = {};
        const SceneObject* unit = nullptr; // it goes with; units stay for the whole run
        Vec3 from;
        Vec3 way;
        float flight = 0; // seconds; 0: it stays
        float time = 0;
    };
    bool IsSeenEnough(std::string_view name, const SceneObject& unit, int most) const;
    Entry& Play(std::string_view name);

    std::vector<Entry> m_entries; // those that are over are used again
};

} // namespace lantern
