// The receipt of a purchase with money. Its transaction id is the idempotency key: no purchase is granted twice.
#pragma once

#include <string>

namespace lantern {

struct PurchaseReceipt
{
    std::string transactionId;
    std::string productId = {};
    std::string platform = {}; // the device's system
    std::string date = {};     // "2027/01/15 12:00:00"

    // Its field in the document of receipts: the transaction id without the prefix that some stores add.
    std::string GetKey() const
    {
        constexpr std::string_view StorePrefix = "GPA.";
        std::string key = transactionId;
        for (std::size_t position; (position = key.find(StorePrefix)) != std::string::npos;)
            key.erase(position, StorePrefix.size());
        return key;
    }

    bool operator==(const PurchaseReceipt&) const = default;
};

} // namespace lantern
