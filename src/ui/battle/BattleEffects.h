// Plays the short effects of a battle: on a unit, on an area, or as a projectile. Finished ones are reused (object
// pool).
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
    // Follows the unit. `bRight`: the effect points to the right; `bOneOfMany`: it is caused by one of many monsters,
    // so it is dimmed and limited in number.
    void ShowOnUnit(std::string_view name, const SceneObject& unit, bool bRight, bool bOneOfMany);
    void ShowOnArea(std::string_view name, const SkillMarker& area);
    void ShowProjectile(std::string_view name, const Vec3& from, const Vec3& to);
    void Clear();

    void OnLateUpdate() override; // after all units have moved

private:
    struct Entry
    {
        Effect* effect;
        std::string name = {};
        const SceneObject* unit = nullptr; // that it follows; units exist for the whole run
        Vec3 from;
        Vec3 delta;              // of a projectile's flight
        float flightSeconds = 0; // 0: not a projectile
        float time = 0;
    };
    bool IsLimitReached(std::string_view name, const SceneObject& unit, int limit) const;
    Entry& Play(std::string_view name);

    std::vector<Entry> m_entries;
};

} // namespace lantern
