// Decides where fighters are drawn. In the simulation they may overlap; on screen they are moved apart, so that faces
// stay visible and the teams separate. Simulated positions don't change.
#pragma once

#include "core/BattleTypes.h"
#include "engine/scene/Geometry.h"
#include "ui/battle/FieldMapping.h"
#include "ui/battle/FightBounds.h"

#include <map>
#include <vector>

namespace lantern {

class BattleModeManager;
class BattlePet;
class BattleUnit;
struct ModelInfo;

struct DrawnFighter
{
    const void* unit; // or pet; both keep their address for the whole run
    TeamSide side;
    bool bBoss = false;
    bool bFights = false;
    Vec3 battlePosition; // in the simulation
    float stagger = 0;   // sideways, added before fighters are moved apart
    Vec3 position;       // where it is drawn
    Vec2 size;           // as drawn
};

class FighterSpacing
{
public:
    static constexpr Vec2 MaxBossSize{4, 4.3f}; // of an enlarged boss

    // Each frame. `bJump`: without easing, after all units have been placed.
    void Arrange(BattleModeManager& battle, float seconds, bool bJump);

    Vec3 GetDisplayOffset(const BattleUnit& unit) const; // from its position in the simulation
    Vec3 GetDisplayOffset(const BattlePet& pet) const { return FindOffset(&pet); }
    Vec3 ToDisplayPosition(const Vec3& position) const { return m_mapping.Map(position); } // of areas and effects
    float GetSize(const BattleUnit& unit) const; // a crowd is drawn smaller, but never its boss
    float GetPetSize() const { return m_crowdSize; }
    bool IsCrowded() const { return m_crowdSize < 0.9f; }
    bool HidesBoss(const BattleUnit& unit) const; // stands in front of one, and covers its face
    const FightBounds& GetBounds() const { return m_bounds; }

private:
    void UpdateSizes(BattleModeManager& battle);
    void CollectFighters(BattleModeManager& battle, float seconds);
    void AddFighter(DrawnFighter fighter, const ModelInfo& model, float size, float seconds);
    void MoveApart();
    Vec3 FindSeparation(const DrawnFighter& one, const DrawnFighter& other) const;
    void SeparateTeams();
    void KeepInReach();
    Vec3 FindOffset(const void* unit) const;
    Vec3 FindMeleeStep(const BattleUnit& unit) const;

    FieldMapping m_mapping;
    FightBounds m_bounds;
    std::vector<DrawnFighter> m_fighters;  // the party first
    std::map<const void*, Vec3> m_offsets; // of the last frame
    float m_crowdSize = 1;
    float m_enemySize = 1;
    bool m_bOneBoss = false;
    bool m_bDuel = false; // against heroes
    bool m_bDungeon = false;
};

} // namespace lantern
