// The area that the camera keeps in view: bounding boxes of the party, and of the fight around it.
#pragma once

#include "engine/scene/Geometry.h"

#include <span>

namespace lantern {

class BattleModeManager;
class FieldMapping;
struct DrawnFighter;

class FightBounds
{
public:
    // Each frame.
    void Update(BattleModeManager& battle, const FieldMapping& mapping, std::span<const DrawnFighter> fighters);
    void ResetEnemySide() { m_enemySide = 1; }

    const Vec3& GetPartyMiddle() const { return m_partyMiddle; }
    float GetPartyWidth() const { return m_partyWidth; }
    const Vec3& GetFightMiddle() const { return m_fightMiddle; } // of the party and of the enemies near it
    // Size of a fight that the camera has to frame, against a boss or another party: width, and height as projected, in
    // world units. Zero while the party fights ordinary monsters.
    Vec2 GetFightSize() const { return m_fightSize; }
    float GetEnemySide() const { return m_enemySide; } // 1: to the right of the party, -1: to the left

private:
    Vec3 m_partyMiddle;
    float m_partyWidth = 0;
    Vec3 m_fightMiddle;
    Vec2 m_fightSize;
    float m_enemySide = 1;
};

} // namespace lantern
