// The store that takes money for what the game sells.
//
// Between the payment and the goods the game may be closed, or fail. So a purchase stays with the store until the game
// confirms it: it is delivered when it has been paid, and again each time the store opens for the same player.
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
    std::string complaint = {}; // why not; empty when the player cancelled
};

class PurchaseStore
{
public:
    using Delivery = std::function<void(StorePurchase)>; // on the game's thread

    virtual ~PurchaseStore() = default;

    // Opens the store for this player, who alone gets these purchases. It may take a while, or fail.
    virtual void Open(std::string player, std::vector<StoreProduct> products, Delivery deliver) = 0;
    virtual bool IsOpen() const = 0;
    virtual std::string GetPrice(const std::string& productId) const = 0; // as the player reads it; empty when unknown

    // Lets the player pay. What was paid is delivered before the answer comes, or later.
    virtual Task<StoreResult> Buy(std::string productId) = 0;
    // The player has received the goods. Only this ends the deliveries.
    virtual void Confirm(const std::string& transactionId) = 0;
};

} // namespace lantern
