// AI of a unit: target selection, movement, skills and basic attacks; also follows the player's joystick.
#pragma once

#include "engine/scene/Geometry.h"

namespace lantern {

class BattleUnit;

class UnitAI
{
public:
    explicit UnitAI(BattleUnit& unit) : m_unit(unit) {}

    void Reset();
    void Tick();

private:
    Vec3 GetFormationOffset() const; // from the leader, mirrored if the unit faces left
    void ClampToField(const Vec3& offset);
    void FollowJoystick(Vec2 direction, const Vec3& offset);
    bool UseSkill();
    bool TryUseSkill(int index);
    void Wander();
    void Fight(const Vec3& offset);
    void Run();
    float GetSpeed() const;

    BattleUnit& m_unit;
    float m_retargetTimer = 0;
    float m_wanderTimer = 0;
    float m_pauseTimer = 0;
};

} // namespace lantern
