// A hero in the player's collection, with its levels, equipment and other upgrades. Heroes that aren't owned yet are
// locked.
#pragma once

#include "core/StatTypes.h"
#include "engine/async/Task.h"
#include "features/characters/CharFameState.h"
#include "player/shared/OwnedCard.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace lantern {

class CharacterRow;
class CostumeRow;
class DrawTransaction;
class PotentialRow;

// A stat bonus that can be rerolled. Each ascension unlocks one more slot.
class CharPotentialSlot
{
public:
    PotentialType GetOption() const { return m_eOption; } // NONE: never rolled
    void SetOption(PotentialType option);
    int GetGrade() const { return m_grade; }
    void SetGrade(int grade) { m_grade = grade; }
    bool IsLocked() const { return m_bLocked; } // excluded from rerolls
    void SetLocked(bool bLocked) { m_bLocked = bLocked; }
    float GetValue() const;

    void VisitFields(DocumentFields& fields);

private:
    const PotentialRow* m_row = nullptr;
    PotentialType m_eOption = PotentialType::NONE;
    int m_grade = 0;
    bool m_bLocked = false;
};

// One of the four stats of a hero's weapon.
class CharWeaponStat
{
public:
    int GetLevel() const { return m_level; }
    void SetLevel(int level) { m_level = level; }

    void VisitFields(DocumentFields& fields) { fields.Required("Level", m_level); }

private:
    int m_level = 0;
};

class OwnedCharacter final : public SummonedCard
{
public:
    explicit OwnedCharacter(PlayerData& player) : SummonedCard(player), m_fame(*this) {}

    // Screens also create temporary ones, to show heroes of other players.
    void Init(int id, const CharacterRow& row);

    const CharacterRow& GetRow() const { return *m_row; }
    int GetRarity() const override;
    RoleType GetRoleType() const;

    int GetCostumeId() const { return m_costumeId; } // 0: none
    void SetCostumeId(int costumeId) { m_costumeId = costumeId; }
    std::string GetModelName() const; // of its costume, if it wears one
    std::string GetIconName() const;
    std::string GetRarityIconName() const;

    // --- stats ---

    // From level and ascension only, without bonuses. Without the latest `ignoredAscensions`.
    double GetStat(StatType type, int ignoredAscensions = 0) const;
    double GetPower() const;
    bool IsInDeck() const; // of the lobby

    int GetMaxBreakThrough() const override { return 8; }
    GoodsType GetLevelGoods() const override;
    std::int64_t GetLevelUpCardCost() const override;
    double GetLevelResetCost() const override; // free below the top rarity

    // --- rewards of the collection page, for every ten levels and for each ascension ---

    int GetLevelCollectionIndex() const { return m_levelCollectionIndex; } // rewards claimed
    void SetLevelCollectionIndex(int index) { m_levelCollectionIndex = index; }
    int GetTranscendCollection() const { return m_transcendCollection; }
    void SetTranscendCollection(int index) { m_transcendCollection = index; }
    static constexpr int LevelsPerReward = 10;
    static int CountCollectionSteps(CollectionKind kind);
    int GetReachedSteps(CollectionKind kind) const;
    int GetReceivedSteps(CollectionKind kind) const;
    int GetCollectionReward(CollectionKind kind, int step) const; // crystals
    // Claims all rewards up to this step, counted from 0. Returns their sum; 0 if the step isn't reached or was claimed
    // before.
    int ReceiveCollection(CollectionKind kind, int lastStep);
    bool HasCollectionReward(CollectionKind kind) const;
    bool HasAnyCollectionReward() const;

    // --- top rarity only: weapon, potential, ifrit, fame ---

    CharWeaponStat& GetWeapon(WeaponStatType type) { return m_weapons[type]; }
    double GetWeaponLevelUpCost(WeaponStatType type) const;           // TOWER_STONE
    double GetWeaponStat(WeaponStatType type, int extraLevels) const; // per cent
    UpgradeResult LevelUpWeapon(WeaponStatType type);                 // up to a level for each ascension

    std::vector<CharPotentialSlot>& GetPotentials() { return m_potentials; } // each ascension unlocks the next one
    double GetPotentialTotal(PotentialType type) const;
    std::int64_t GetPotentialRerollCost() const; // ARENA_STONE
    // Pays for a reroll, makes and saves it.
    Task<UpgradeResult> RollPotentialsAsync();
    void RerollPotentials(DrawTransaction& draw, double cost); // without paying; only records the cost
    bool HasTopGradeUnlockedPotential() const;                 // a reroll would lose it
    bool AreAllPotentialsLocked() const;

    using SummonedCard::GetIfrit;
    CharIfrit& GetIfrit() override { return m_ifrit; }
    CharFameState& GetFame() { return m_fame; }
    const CharFameState& GetFame() const { return m_fame; }
    UpgradeResult LevelUpFame();

    // Spent on potential, weapon and fame; only stored.
    double GetUsedArenaStone() const { return m_usedArenaStone; }
    void SetUsedArenaStone(double stones) { m_usedArenaStone = stones; }
    double GetUsedTowerStone() const { return m_usedTowerStone; }
    void SetUsedTowerStone(double stones) { m_usedTowerStone = stones; }
    double GetUsedFameStone() const { return m_usedFameStone; }
    void SetUsedFameStone(double stones) { m_usedFameStone = stones; }

    void VisitFields(DocumentFields& fields);

protected:
    SaveKind GetSaveKind() const override { return SaveKind::CHAR; }
    double CalcLevelPrice() const override;
    double CalcBreakThroughPrice() const override;
    int GetTranscendForBreakThrough() const override;
    void OnLevelUp() override;
    void OnBreakThrough() override;
    void OnTranscend() override;

private:
    const CostumeRow* FindCostumeRow() const;
    std::span<const CharPotentialSlot> GetOpenPotentials() const;

    const CharacterRow* m_row = nullptr;
    int m_costumeId = 0;
    int m_levelCollectionIndex = 0;
    int m_transcendCollection = 0;

    double m_usedArenaStone = 0;
    std::vector<CharPotentialSlot> m_potentials;
    double m_usedTowerStone = 0;
    EnumArray<WeaponStatType, CharWeaponStat> m_weapons{};
    CharIfrit m_ifrit;
    double m_usedFameStone = 0;
    CharFameState m_fame;
};

} // namespace lantern
