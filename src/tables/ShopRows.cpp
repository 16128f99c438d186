/*
 * Fills the rows of shop products, pass steps, recommended games and servers from the named
 * columns of one table row. TableLoader in TableManager.cpp creates a default row, calls its Read
 * once and only then asks for its key. A column that no Read asks for is refused by a strict load,
 * so a new column needs a line here.
 */
#include "tables/ShopRows.h"

#include "tables/TableRow.h"

namespace lantern {

void ShopProductRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("producttype", m_eProductType);
    row.Read("buytype", m_eBuyType);
    row.Read("buyprice", m_nBuyPrice);
    row.Read("mileage", m_nMileage);
    row.Read("subtextid", m_nSubTextId);
    row.Read("limittype", m_eLimitType);
    row.Read("limitcount", m_nLimitCount);
    row.Read("date", m_nDate);
    row.Read("stage", m_nStage);
    row.Read("value", m_nExtraValue);
    row.Read("reward", m_rewards);
}

void PassLevelRow::Read(const TableRow& row)
{
    // Goes through ReadNumber, unlike the enums of the other rows here.
    row.ReadNumber("type", m_eType);
    row.Read("value", m_nValue);
    row.Read("free", m_freeRewards);
    row.Read("pass", m_passRewards);
}

void RecommendGameRow::Read(const TableRow& row)
{
    row.Read("id", m_nId);
    row.Read("icon", m_strIcon);
    row.Read("stage", m_nStage);
    row.Read("google", m_strGoogle);
    row.Read("apple", m_strApple);
    row.Read("reward", m_rewards);
}

void ServerRow::Read(const TableRow& row)
{
    // Servers are grouped by this value, so it must be set before the loader files the row.
    row.Read("country", m_eCountry);
    row.Read("server", m_eServerType);
    row.Read("index", m_nIndex);
    row.Read("new", m_bNew);
    row.Read("countrytext", m_nCountryText);
}

} // namespace lantern
