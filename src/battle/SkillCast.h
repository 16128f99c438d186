// The running cast of a skill: times its hits and shows its telegraphs, the marked areas on the ground. A stun or a
// move ends only the animation: the hits still come, until the unit dies or uses another skill.
#pragma once

#include "core/BattleTypes.h"
#include "engine/scene/Geometry.h"

#include <span>
#include <vector>

namespace lantern {

class BattleUnit;
class SkillRow;
class UnitSkillSlot;

// Telegraph: the marked area of effect (AoE) on the ground, in which the skill hits.
struct SkillMarker
{
    Vec3 position; // centre of the area, or start of a ray
    Vec3 forward;
    Vec3 centre; // of the drawn rectangle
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

    AnimState GetState() const { return m_eState; } // of the skill; NONE without a cast
    bool IsAnimating() const;                       // false after a stun or a move

    std::span<const SkillMarker> GetMarkers() const { return m_markers; }
    float GetMarkerAlpha() const { return m_markerAlpha; } // fades in until the first hit, then 0

private:
    const UnitSkillSlot& GetSkill() const;
    void PlaceMarkers(const SkillRow& row);
    void AddArea(const SkillRow& row, const Vec3& position);
    void AddRay(const SkillRow& row, const Vec3& forward);
    void ShowEffects();

    BattleUnit& m_unit;
    AnimState m_eState = AnimState::NONE;
    float m_time = 0;
    int m_hitCount = 0; // executed hits
    std::vector<SkillMarker> m_markers;
    float m_markerAlpha = 0;
};

} // namespace lantern
