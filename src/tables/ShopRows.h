// Table rows of shop products, passes, recommended games and servers.
#pragma once

#include "core/AppTypes.h"
#include "core/Reward.h"
#include "core/ShopTypes.h"

#include <cstdint>
#include <string>
#include <vector>

namespace lantern {

// A forward declaration is enough here, because the rows only take a TableRow by reference; the
// .cpp file includes the full type.
class TableRow;

// A product on sale. TableManager keeps products in groups by product type, each in table order,
// and GetShopProduct searches all groups for an id.
class ShopProductRow
{
public:
    int GetId() const { return m_nId; }
    // The group key. The loader reads it right after Read.
    ShopType GetProductType() const { return m_eProductType; }
    ShopBuyType GetBuyType() const { return m_eBuyType; }
    int GetBuyPrice() const { return m_nBuyPrice; }
    int GetMileage() const { return m_nMileage; } // given with the purchase
    int GetSubTextId() const { return m_nSubTextId; }
    ShopLimitType GetLimitType() const { return m_eLimitType; }
    int GetLimitCount() const { return m_nLimitCount; }
    int GetDate() const { return m_nDate; }             // last day; 0: unlimited
    std::int64_t GetStage() const { return m_nStage; }  // required best stage
    int GetExtraValue() const { return m_nExtraValue; } // value in per cent on its badge; 0: no badge
    const RewardList& GetRewards() const { return m_rewards; }

    // Meant for a fresh row: the defaults below are what the getters return until a column is
    // read.
    void Read(const TableRow& row);

private:
    int m_nId = 0;
    // NONE marks a row that has not been read; it is also what the empty row for a missing key
    // returns.
    ShopType m_eProductType = ShopType::NONE;
    ShopBuyType m_eBuyType = ShopBuyType::NONE;
    int m_nBuyPrice = 0;
    int m_nMileage = 0;
    int m_nSubTextId = 0;
    ShopLimitType m_eLimitType = ShopLimitType::NONE;
    int m_nLimitCount = 0;
    // The default 0 means no last day, so an unread row counts as unlimited.
    int m_nDate = 0;
    std::int64_t m_nStage = 0;
    int m_nExtraValue = 0;
    RewardList m_rewards;
};

// One step of a pass.
class PassLevelRow
{
public:
    PassType GetType() const { return m_eType; }
    int GetValue() const { return m_nValue; } // the goal
    const RewardList& GetFreeRewards() const { return m_freeRewards; }
    const RewardList& GetPassRewards() const { return m_passRewards; } // for buyers of the pass

    void Read(const TableRow& row);

private:
    // TableManager groups the steps by this type and keeps the table order within a type.
    PassType m_eType = PassType::NONE;
    int m_nValue = 0;
    RewardList m_freeRewards;
    RewardList m_passRewards;
};

// A game advertised to the player, with its rewards. TableManager keeps these in a plain list and
// hands them out by position, so GetId is not the argument of GetRecommendGame.
class RecommendGameRow
{
public:
    int GetId() const { return m_nId; }
    const std::string& GetIconName() const { return m_strIcon; }
    std::int64_t GetStage() const { return m_nStage; }
    const std::string& GetGoogleLink() const { return m_strGoogle; }
    const RewardList& GetRewards() const { return m_rewards; }

    void Read(const TableRow& row);

private:
    int m_nId = 0;
    std::string m_strIcon;
    std::int64_t m_nStage = 0;
    std::string m_strGoogle;
    std::string m_strApple;
    RewardList m_rewards;
};

// A server the player can choose. Rows are grouped by country for GetServers, while GetServer
// searches all countries for the server type.
class ServerRow
{
public:
    ServerCountry GetCountry() const { return m_eCountry; }
    ServerType GetServerType() const { return m_eServerType; }
    // Read from the table, not derived from the row's place in its group.
    int GetIndex() const { return m_nIndex; } // within its country, from 0
    bool IsNew() const { return m_bNew; }
    int GetCountryText() const { return m_nCountryText; }

    void Read(const TableRow& row);

private:
    ServerCountry m_eCountry = ServerCountry::NONE;
    ServerType m_eServerType = ServerType::NONE;
    int m_nIndex = 0;
    bool m_bNew = false;
    int m_nCountryText = 0;
};

} // namespace lantern
