// Decides what a unit does next: follow the player's finger, use a skill, walk, strike, stroll.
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
    Vec3 GetFormationOffset() const; // from the leader, mirrored with the way the unit faces
    void StayOnField(const Vec3& offset);
    void FollowStick(Vec2 direction, const Vec3& offset);
    bool UseSkill();
    bool TryUseSkill(int index);
    void Wander();
    void Fight(const Vec3& offset);
    void Run();
    float GetSpeed() const;

    BattleUnit& m_unit;
    float m_chaseTimer = 0;
    float m_strollTimer = 0;
    float m_pauseTimer = 0;
};

} // namespace lantern
