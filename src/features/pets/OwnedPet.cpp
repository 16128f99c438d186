/*
 * Supplies the numbers that are particular to pets, such as prices, stats and bonuses, to the
 * logic shared by summoned cards. Fixed values come from the pet's table row, changing ones from
 * its level, ascension, breakthrough and ifrit. Init has to run first, because the row is read
 * without a check.
 */
#include "features/pets/OwnedPet.h"

#include "core/constants/Growth.h"
#include "core/GoodsTypes.h"
#include "features/pets/PetCollection.h"
#include "player/PlayerData.h"
#include "player/shared/CardPrices.h"
#include "player/shared/Growth.h"
#include "tables/CollectionRows.h"

#include <algorithm>

namespace lantern {

void OwnedPet::Init(int id, const PetData& row)
{
    // Only the address is kept, so the table row must outlive the pet.
    m_row = &row;
    InitCard(id);
}

int OwnedPet::GetRarity() const
{
    return m_row->GetRarity();
}

bool OwnedPet::IsSelectedPet() const
{
    return m_id == Player().Pets().GetEquippedPetId();
}

int OwnedPet::GetTranscendForBreakThrough() const
{
    return GameConstants::PetTranscendMax;
}

double OwnedPet::CalcLevelPrice() const
{
    // Grows evenly with the level: level 10 at rarity 2 costs 10 * 100 * 1.4 + 100 = 1500.
    return m_level * 100 * (GetRarity() * 0.2 + 1) + 100;
}

GoodsType OwnedPet::GetLevelGoods() const
{
    return GoodsType::EXP_PET;
}

std::int64_t OwnedPet::GetLevelUpCardCost() const
{
    static constexpr CardPrices Prices = {{{4000, 6000, 9000, 13500, 20000},
                                           {3400, 5000, 7600, 11500, 17000},
                                           {3000, 4600, 7000, 10000, 15000},
                                           {1000, 1500, 2200, 3400, 5000},
                                           {5, 8, 12, 16, 20}}};
    return GetCardPrice(Prices, GetRarity(), m_level);
}

double OwnedPet::CalcBreakThroughPrice() const
{
    // The first factor stays at 1 for breakthroughs 0 and 1, so the first one isn't free. At
    // rarity 4 the price is 300,000 at breakthrough 0 and 2.1 * 600,000 = 1,260,000 at 3.
    return std::max(1.0, m_breakThrough * 0.7) * (m_breakThrough * 100000 + 300000) * ((GetRarity() + 1) * 0.2);
}

BonusStatType OwnedPet::GetStatType(int slot) const
{
    return slot == 1 ? m_row->GetStatType2() : m_row->GetStatType();
}

double OwnedPet::GetStatValue(int slot, bool bPreviousTranscend, int extraIfritLevels) const
{
    // The f suffix matters: without it the constant would differ slightly, and so would the
    // bonuses.
    constexpr double LevelGrowth = 0.012f; // single precision, as all growth of pets
    constexpr double TranscendGrowth = 0.155f;
    double value = slot == 1 ? m_row->GetValue2() : m_row->GetValue();
    // Level 1 is the base value, with no growth steps.
    value = Grow(value, LevelGrowth, m_level - 1);
    // The previous ascension is one step less; level and ifrit count as they are now.
    value = Grow(value, TranscendGrowth, m_transcend - (bPreviousTranscend ? 1 : 0));
    double factor = 1;
    // Each ifrit level adds more than the one before: ten levels add 55 * 0.0002, a factor of
    // 1.011. Level 0 leaves the value unchanged.
    for (int level = 1; level <= m_ifrit.GetLevel() + extraIfritLevels; ++level)
        factor += level * 0.0002;
    return value * factor;
}

void OwnedPet::VisitFields(DocumentFields& fields)
{
    VisitCard(fields);
    // Depends on the rarity in the table row, so Init must come before this. Other pets have no
    // ifrit fields in the document.
    if (IsTopRarity())
        VisitIfrit(fields);
}

} // namespace lantern
