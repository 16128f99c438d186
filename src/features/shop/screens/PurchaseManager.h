// In-app purchases, from the tap to the granted goods.
//
//     PurchaseManager::Instance().Buy(product.GetId());
//
// The goods and the receipt are saved in one write, and only then is the purchase confirmed to the store. If the game
// ends in between, the store delivers it again, and the receipt prevents a second grant.
#pragma once

#include "engine/services/PurchaseStore.h"

#include <map>
#include <memory>
#include <string>

namespace lantern {

class CloudStoreService;
class ShopProductRow;

class PurchaseManager
{
public:
    static PurchaseManager& Instance();
    PurchaseManager(CloudStoreService& cloud, std::unique_ptr<PurchaseStore> store);

    void Init(); // called when a player enters the lobby

    // Guests have to confirm first that their purchases are lost with the device.
    void Buy(int productId, bool bAsk = true);
    bool IsInitialized() const;
    bool IsForSale() const;                             // whether the operator of the world has enabled purchases
    std::string GetLocalizedPrice(int productId) const; // empty while the store is closed
    void AskRestorePurchases();

private:
    Task<> BuyAsync(std::string productId);
    Task<> GrantPurchaseAsync(StorePurchase purchase);
    void CountPurchase(const ShopProductRow& product);
    void ShowFailure(const std::string& reason);

    CloudStoreService& m_cloud;
    const std::unique_ptr<PurchaseStore> m_store;
    std::map<std::string, std::string> m_inProgress; // products that are being granted, by transaction
};

} // namespace lantern
