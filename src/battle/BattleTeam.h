// One side of a fight: its units, their leader, and the pet.
#pragma once

#include "battle/BattlePet.h"
#include "battle/BattleUnit.h"
#include "battle/EnemySpawner.h"

#include <deque>

namespace lantern {

class BattleModeManager;

// A place of the formation: five rows from front to back, 1.5 apart. Enemies stand there as in a mirror.
Vec3 GetFormationPosition(int slot);

class BattleTeam
{
public:
    BattleTeam(BattleModeManager& battle, TeamSide side);
    BattleTeam(const BattleTeam&) = delete;

    void Tick();

    // --- the whole team ---

    void RespawnTeam(); // spawns the party from the deck
    void FullReset();   // the same, with nothing left of the last fight
    void PlaceFormation(const Vec3& offset);
    void ClearUnits(bool bAtOnce); // else they fall, and vanish later
    void Clear();                  // and the pet too
    void ResetSpawn() { m_spawner.Reset(); }
    void SetSpawnTimer(float seconds) { m_spawner.SetTimer(seconds); } // as if the last ones had come so long ago
    void SpawnBombs();
    void RecalcStats(); // after every change that feeds the stats
    void SetStateAlive(AnimState state);
    void ResetTotalDamage();

    // --- state ---

    TeamSide GetSide() const { return m_eSide; }
    BattleModeManager& GetBattle() const { return m_battle; }
    BattleTeam& GetOpponent() const;
    auto begin() { return m_units.begin(); }
    auto end() { return m_units.end(); }
    auto begin() const { return m_units.begin(); }
    auto end() const { return m_units.end(); }
    BattleUnit& GetUnit(int index) { return m_units[index]; }
    const BattleUnit& GetUnit(int index) const { return m_units[index]; }
    BattleUnit& GetLeader() { return *m_leader; }
    BattlePet& GetPet() { return m_pet; }
    const BattlePet& GetPet() const { return m_pet; }
    const BattleUnit* FindUnitByCharId(int charId) const;
    const BattleUnit* FindUnitBySlot(int slot) const;

    bool AllDead() const;
    bool AllGone() const; // all are dead and have left the field
    double GetPower() const;
    double GetHpRatio() const; // HP of all, of what they could have
    // Shares for the two bars of a duel's panel: HP, and HP with shields.
    struct HpShares
    {
        double hp = 0;
        double hpAndShield = 0;
    };
    HpShares GetHpShares() const;

private:
    void ChooseLeader();
    void SeparateUnits();

    BattleModeManager& m_battle;
    const TeamSide m_eSide;
    std::deque<BattleUnit> m_units;
    BattleUnit* m_leader;
    BattlePet m_pet{*this};
    EnemySpawner m_spawner{*this};
};

} // namespace lantern
