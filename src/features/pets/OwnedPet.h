// One pet with everything the player has put into it. There is one for every pet of the game, owned or not.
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
    bool IsSelectedPet() const; // fights beside the party

    int GetMaxBreakThrough() const override { return 4; }
    GoodsType GetLevelGoods() const override { return GoodsType::EXP_PET; }
    std::int64_t GetLevelUpCardCost() const override;

    static constexpr int StatCount = 2;
    BonusStatType GetStatType(int slot) const; // NONE: it has only one
    // What it gives, per cent: slot 0 or 1, before its last ascension, with further levels of its ifrit.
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
