#include "tables/CollectionRows.h"

#include "tables/TableRow.h"

namespace lantern {

void PetData::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("enable", m_bEnabled);
    row.Read("prefab", m_strModel);
    row.Read("rarity", m_nRarity);
    row.Read("stattype", m_eStatType);
    row.Read("value", m_fValue);
    row.Read("stattype2", m_eStatType2);
    row.Read("value2", m_fValue2);
}

void FigureRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("icon", m_strIcon);
    row.Read("rarity", m_nRarity);
    row.Read("grade", m_nGrade);
    row.Read("order", m_nOrder);
    row.Read("value", m_fValue);
    row.Read("exp", m_fExp);
    row.Read("charid", m_nCharId);
}

void RelicRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("type", m_eRelicType);
    row.ReadNumber("effecttype", m_eEffectType);
    row.Read("value", m_fValue);
    row.Read("levelmax", m_nLevelMax);
    row.Read("rarity", m_nRarity);
}

} // namespace lantern
