// The pet that follows a team's leader. It doesn't take part in the battle.
#pragma once

#include "battle/UnitAnimator.h"
#include "engine/scene/Geometry.h"

namespace lantern {

class BattleTeam;

class BattlePet
{
public:
    explicit BattlePet(BattleTeam& team) : m_team(team) {}

    void Reset(bool bSnap); // loads the equipped pet; `bSnap` moves it to the leader
    void Unload();
    void SnapToLeader();
    void Tick();

    int GetPetId() const { return m_petId; } // 0: none
    Vec3 GetPosition(float fraction) const;  // between the last two steps
    bool FacesRight() const { return m_forward.x >= 0; }
    const UnitClip& GetClip() const { return m_animator.GetClip(); }

private:
    void PickOffset();

    BattleTeam& m_team;
    int m_petId = 0;
    Vec3 m_offset; // from the leader
    Vec3 m_position;
    Vec3 m_lastPosition;
    Vec3 m_forward{1, 0, 0};
    UnitAnimator m_animator;
};

} // namespace lantern
