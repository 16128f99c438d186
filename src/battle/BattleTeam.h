// One side of a battle: its units, their leader and the pet.
#pragma once

#include "battle/BattlePet.h"
#include "battle/BattleUnit.h"
#include "battle/EnemySpawner.h"

#include <deque>

namespace lantern {

class BattleModeManager;

class BattleTeam
{
public:
    BattleTeam(BattleModeManager& battle, TeamSide side);
    BattleTeam(const BattleTeam&) = delete;

    void Tick();

    // --- team ---

    void RespawnTeam(); // spawns the party from the deck
    void FullReset();   // also resets cooldowns and the pet
    void PlaceFormation(const Vec3& offset);
    void ClearUnits(bool bAtOnce); // else they despawn after their death animation
    void Clear();                  // units and pet
    void ResetSpawn() { m_spawner.Reset(); }
    void SetSpawnTimer(float seconds) { m_spawner.SetTimer(seconds); } // since the last spawn
    void SpawnBombs();
    void RecalcStats(); // after every change of a stat bonus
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
    bool AllGone() const; // all have despawned
    double GetPower() const;
    double GetHpRatio() const; // sum of HP / sum of maximum HP
    // For the two HP bars of a duel: HP, and HP with shields, relative to maximum HP with shields.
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
