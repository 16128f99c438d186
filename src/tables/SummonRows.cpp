/*
 * Fills the rows of summon rates, banners, clovers, roulette slots and dice cells from named
 * columns. Only the banners need more work: their step rewards arrive as one flat list of numbers
 * and are cut into groups of three.
 */
#include "tables/SummonRows.h"

#include "tables/TableRow.h"

namespace lantern {

void SummonRateRow::Read(const TableRow& row)
{
    // The level is stored in the `id` column and becomes the unique key of the row.
    row.Read("id", m_nLevel);
    m_rates = row.ReadRates();
    row.Read("count", m_nCount);
    row.Read("reward", m_nRewardChar);
    row.Read("rewardpet", m_nRewardPet);
}

void SummonPickUpRow::Read(const TableRow& row)
{
    row.Read("type", m_eType);
    row.Read("id", m_nId);
    row.Read("image", m_nImage);
    row.Read("date", m_nDate);
    row.Read("charid", m_pickUpIds);
    std::vector<int> choices; // threshold, id and count of each
    row.Read("reward", choices);
    // Rounds the length up to a multiple of three and fills with zeros, so the loop never reads
    // past the end. With 7 numbers, (7 + 2) / 3 * 3 = 9; an empty list stays empty.
    choices.resize((choices.size() + 2) / 3 * 3);
    for (std::size_t index = 0; index < choices.size(); index += 3)
        m_choices.emplace_back(choices[index], choices[index + 1], choices[index + 2]);
}

void CloverRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("rarity", m_nRarity);
    row.Read("rate", m_fRate);
    row.Read("reward", m_rewards);
}

void RouletteSlotRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("rarity", m_nRarity);
    row.Read("rate", m_fRate);
    row.Read("reward", m_rewards);
}

void DiceBoardRow::Read(const TableRow& row)
{
    row.Read("x", m_fX);
    row.Read("y", m_fY);
    row.Read("reward", m_rewards);
}

} // namespace lantern
