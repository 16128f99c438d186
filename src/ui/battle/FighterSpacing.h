// Where fighters are drawn. In the simulation they may overlap; on screen they are moved apart, so that faces stay
// visible and the teams separate. Simulated positions don't change.
#pragma once

#include "core/BattleTypes.h"
#include "engine/scene/Geometry.h"

#include <map>
#include <vector>

namespace lantern {

class BattleModeManager;
class BattlePet;
class BattleUnit;
struct ModelInfo;

class FighterSpacing
{
public:
    // Each frame. `bAtOnce`: without easing, after all units have been placed.
    void Arrange(BattleModeManager& battle, float seconds, bool bAtOnce);

    Vec3 GetDisplayOffset(const BattleUnit& unit) const; // from where it is to where it is seen
    Vec3 GetDisplayOffset(const BattlePet& pet) const { return FindShift(&pet); }
    Vec3 ToDisplayPosition(const Vec3& place) const; // where a place of the battle is seen
    float GetSize(const BattleUnit& unit) const;     // a crowd is drawn smaller, but never its boss
    float GetPetSize() const { return m_crowdSize; }

    // Whether it stands between the viewer and a boss, and hides it.
    bool HidesBoss(const BattleUnit& unit) const;
    bool IsCrowded() const { return m_crowdSize < 0.9f; }

    const Vec3& GetPartyMiddle() const { return m_partyMiddle; }
    float GetPartyWidth() const { return m_partyWidth; }
    const Vec3& GetFightMiddle() const { return m_fightMiddle; } // of the party and of the foes near it
    // Size of a boss or team fight, which the camera keeps in view as a whole: width, and height as projected, in world
    // units. Zero while the party fights ordinary monsters.
    Vec2 GetFightExtent() const { return m_stage; }

private:
    struct Fighter
    {
        const void* who; // a unit or a pet; both stay where they are for the whole run
        TeamSide side;
        bool bBoss;
        bool bFights;
        Vec3 home;         // where it is
        float stagger = 0; // how far to the right it is to be seen from there
        Vec3 place;        // where it is seen
        Vec2 body;         // its width and height there
    };
    void CountCrowd(BattleModeManager& battle);
    void Collect(BattleModeManager& battle, float seconds);
    void Add(Fighter fighter, const ModelInfo& model, float size, float seconds);
    Vec3 FindShift(const void* who) const;
    Vec3 FindBlowStep(const BattleUnit& unit) const;
    void Spread();
    Vec3 FindStep(const Fighter& one, const Fighter& other) const;
    void FindMiddles();
    void UpdateFieldMapping(BattleModeManager& battle, float share);
    void KeepSides();
    void KeepTogether();

    std::vector<Fighter> m_fighters;      // on the field, the party first
    std::map<const void*, Vec3> m_shifts; // kept from frame to frame
    float m_crowdSize = 1;
    float m_foeSize = 1;
    bool m_bOneBoss = false;
    bool m_bStageBoss = false; // is fought, or about to come
    float m_front = 1;         // where the foes are: 1 to the right, -1 to the left
    Vec3 m_partyMiddle;
    float m_partyWidth = 0;
    Vec3 m_fightMiddle;
    Vec2 m_stage;
    bool m_bDuel = false;    // among heroes
    bool m_bAwaited = false; // the others have yet to come
    bool m_bOnRoad = true;
    Vec3 m_middle;         // of the field: between two parties, where a boss stands, or with a party that hunts
    Vec3 m_field{1, 1, 1}; // how it is drawn around there, beside what it is
    float m_hunt = 0;      // how much distant units are drawn closer, up to 1
};

} // namespace lantern
