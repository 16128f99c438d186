// The interface to an app store's purchases.
//
// The game may be closed or crash between the payment and the goods. So a purchase is pending until the game confirms
// it: it is delivered after the payment, and again each time the store opens for the same player.
#pragma once

#include "engine/async/Task.h"

#include <chrono>
#include <functional>
#include <string>
#include <vector>

namespace lantern {

struct StoreProduct
{
    std::string id;
    int price = 0; // in hundredths, for stores without prices of their own
};

struct StorePurchase
{
    std::string transactionId; // never empty, and never used for another purchase
    std::string productId;
    std::chrono::sys_seconds date;
};

struct StoreResult
{
    bool bPaid = false;
    std::string error = {}; // if it wasn't paid; empty when the player cancelled
};

class PurchaseStore
{
public:
    using Delivery = std::function<void(StorePurchase)>; // on the game's thread

    virtual ~PurchaseStore() = default;

    // Opens the store for this player, who gets only the own purchases. It may take a while, or fail.
    virtual void Open(std::string player, std::vector<StoreProduct> products, Delivery deliver) = 0;
    virtual bool IsOpen(const std::string& player) const = 0;             // for this player
    virtual std::string GetPrice(const std::string& productId) const = 0; // as shown to the player; empty if unknown

    // Lets the player pay. The purchase is delivered before this returns, or later.
    virtual Task<StoreResult> Buy(std::string productId) = 0;
    // The player has received the goods: the purchase isn't delivered again.
    virtual void Confirm(const std::string& transactionId) = 0;
};

} // namespace lantern
