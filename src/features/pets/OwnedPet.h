// A pet in the player's collection: level, ascension, breakthrough and ifrit. Pets that aren't owned yet are locked.
#pragma once

#include "core/StatTypes.h"
#include "player/shared/OwnedCard.h"

#include <cstdint>

namespace lantern {

class PetData;

class OwnedPet final : public SummonedCard
{
public:
    using SummonedCard::SummonedCard;

    void Init(int id, const PetData& row);

    const PetData& GetRow() const { return *m_row; }
    int GetRarity() const override;
    bool IsSelectedPet() const; // whether it is equipped

    int GetMaxBreakThrough() const override { return 4; }
    GoodsType GetLevelGoods() const override;
    std::int64_t GetLevelUpCardCost() const override;

    static constexpr int StatCount = 2;
    BonusStatType GetStatType(int slot) const; // slot 0 or 1; NONE for an unused slot
    // Bonus to the party in per cent, from stat slot 0 or 1. Can also be calculated as before the last ascension, or
    // for higher levels of the ifrit.
    double GetStatValue(int slot, bool bPreviousTranscend = false, int extraIfritLevels = 0) const;

    using SummonedCard::GetIfrit;
    PetIfrit& GetIfrit() override { return m_ifrit; }

    void VisitFields(DocumentFields& fields);

protected:
    SaveKind GetSaveKind() const override { return SaveKind::PET; }
    double CalcLevelPrice() const override;
    double CalcBreakThroughPrice() const override;
    int GetTranscendForBreakThrough() const override;

private:
    const PetData* m_row = nullptr;
    PetIfrit m_ifrit;
};

} // namespace lantern
