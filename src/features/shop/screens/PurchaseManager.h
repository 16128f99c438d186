// Buying with money, from the tap to the goods.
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

    void Init(); // each time that a player has come into the lobby

    // Guests are asked first: their purchases are lost with the device.
    void Buy(int productId, bool bAsk = true);
    bool IsInitialized() const;
    bool IsForSale() const; // the world's operator decides whether anything costs money there
    std::string GetLocalizedPrice(int productId) const; // empty while the store is closed
    void AskRestorePurchases();

private:
    Task<> BuyAsync(std::string productId);
    Task<> GrantPurchaseAsync(StorePurchase purchase);
    void Count(const ShopProductRow& product);
    void ShowFailure(const std::string& reason);

    CloudStoreService& m_cloud;
    const std::unique_ptr<PurchaseStore> m_store;
    std::map<std::string, std::string> m_inProgress; // products that are being granted, by transaction
};

} // namespace lantern
