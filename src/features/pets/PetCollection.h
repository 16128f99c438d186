// All pets, owned or locked. The equipped one fights beside the party; every owned one gives the party a bonus.
#pragma once

#include "features/pets/OwnedPet.h"
#include "player/shared/RecordList.h"
#include "player/shared/SummonCollection.h"

#include <vector>

namespace lantern {

class PetCollection final : public SummonCollection
{
public:
    explicit PetCollection(PlayerData& player) : SummonCollection(player, SummonType::PET) {}

    void Init();

    OwnedPet* GetPet(int id) const;                                // null, with a log message, for an unknown id
    const RecordList<OwnedPet>& GetPets() const { return m_pets; } // in display order
    int GetNeighbourPetId(int id, int offset) const { return GetNeighbour(id, offset); }
    void SortPets(); // the equipped one first, then owned ones, by rarity, level and ascension

    int GetEquippedPetId() const { return m_equippedPetId; } // 0: none
    void SetEquippedPetId(int id) { m_equippedPetId = id; }

    double SumStatValue(BonusStatType type) const; // per cent

    void VisitFields(DocumentFields& document);

    SummonedCard* FindCard(int id) const override { return GetPet(id); }
    bool HasAdSummon() const override;

protected:
    std::vector<SummonedCard*> GetCards() const override;
    void ReportSummons(int count) override;

private:
    RecordList<OwnedPet> m_pets;
    int m_equippedPetId = 0;
};

} // namespace lantern
