#include "tables/DungeonRows.h"

#include "tables/TableRow.h"

namespace lantern {

void DungeonRow::Read(const TableRow& row)
{
    row.Read("type", m_eType);
    m_rates = row.ReadRates();
    row.Read("rewardcount", m_nRewardCount);
    row.Read("stage", m_nStage);
    row.Read("monster1", m_nMonster1);
    row.Read("monster2", m_nMonster2);
}

void TowerRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("stage", m_nStage);
    row.Read("monster1", m_nMonster1);
    row.Read("monster2", m_nMonster2);
    row.Read("boss", m_nBoss);
    row.Read("reward", m_rewards);
}

void TowerCharRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("stage", m_nStage);
    row.Read("reward", m_rewards);
}

void AdventureStageRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("stage", m_nStage);
    row.Read("monster1", m_nMonster1);
    row.Read("monster2", m_nMonster2);
    row.Read("boss", m_nBoss);
    row.Read("map", m_nMap);
    row.Read("reward", m_rewards);
}

void RelicDungeonRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("stage", m_nStage);
    row.Read("relicid", m_nRelicId);
    row.Read("reliccount", m_nRelicCount);
}

} // namespace lantern
