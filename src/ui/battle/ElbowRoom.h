// Fighters may stand nearer to each other than they are wide. On the screen they make room, so that every face can be
// seen and the two sides can be told apart; where they really are stays the battle's business.
#pragma once

#include "engine/scene/Geometry.h"

#include <map>
#include <vector>

namespace lantern {

class BattleModeManager;
class BattleUnit;

class ElbowRoom
{
public:
    // Each frame. `bAtOnce`: all have just been placed, and nobody is to be seen making room.
    void Arrange(BattleModeManager& battle, float seconds, bool bAtOnce);

    Vec3 GetShift(const BattleUnit& unit) const; // from where it is to where it is seen
    float GetSize(const BattleUnit& unit) const; // a crowd is drawn smaller, but never its boss

    const Vec3& GetPartyMiddle() const { return m_partyMiddle; }
    const Vec3& GetFightMiddle() const { return m_fightMiddle; } // of the party and of the foes near it

private:
    struct Fighter
    {
        const BattleUnit* unit;
        Vec3 place; // where it is seen
        Vec2 body;  // its width and height there
    };
    void Collect(BattleModeManager& battle, float seconds);
    void Spread();
    Vec3 FindStep(const Fighter& one, const Fighter& other) const;
    void FindMiddles();

    std::vector<Fighter> m_fighters;            // on the field, the party first
    std::map<const BattleUnit*, Vec3> m_shifts; // kept from frame to frame
    float m_crowdSize = 1;
    float m_front = 1; // where the foes are: 1 to the right, -1 to the left
    Vec3 m_partyMiddle;
    Vec3 m_fightMiddle;
};

} // namespace lantern
