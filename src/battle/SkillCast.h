// A skill from its first moment to its last hit, and the places on the ground that it aims at. It goes on even when the
// unit is stunned meanwhile; a death or the next skill ends it.
#pragma once

#include "core/BattleTypes.h"
#include "engine/scene/Geometry.h"

#include <span>
#include <vector>

namespace lantern {

class BattleUnit;
class SkillRow;
class UnitSkillSlot;

// A marked area, which is also where the skill hits.
struct SkillMarker
{
    Vec3 place; // a ray begins here, any other area has its middle here
    Vec3 forward;
    Vec3 middle; // of what is drawn, width by length
    float width = 0;
    float length = 0;
    bool bRay = false;
};

class SkillCast
{
public:
    explicit SkillCast(BattleUnit& unit) : m_unit(unit) {}

    void Start(AnimState state);
    void Tick();
    void End();

    AnimState GetState() const { return m_eState; } // the skill's; NONE when none runs

    std::span<const SkillMarker> GetMarkers() const { return m_markers; }
    float GetMarkerAlpha() const { return m_markerAlpha; } // grows up to the first hit, then 0
    void ClearMarkers() { m_markers.clear(); }

private:
    const UnitSkillSlot& GetSkill() const;
    void PlaceMarkers(const SkillRow& row);
    void AddArea(const SkillRow& row, const Vec3& place);
    void AddRay(const SkillRow& row, const Vec3& forward);
    void ShowEffects();

    BattleUnit& m_unit;
    AnimState m_eState = AnimState::NONE;
    float m_time = 0;
    int m_hitCount = 0; // hits that are over
    std::vector<SkillMarker> m_markers;
    float m_markerAlpha = 0;
};

} // namespace lantern
