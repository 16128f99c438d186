// What is kept of a purchase with money.
#pragma once

#include <string>

namespace lantern {

struct PurchaseReceipt
{
    std::string transactionId;
    std::string productId = {};
    std::string platform = {}; // the device's system
    std::string date = {};     // "2027/01/15 12:00:00"

    // Its name among the player's receipts: some stores put their own mark before each id.
    std::string GetKey() const
    {
        constexpr std::string_view StoreMark = "GPA.";
        std::string key = transactionId;
        for (std::size_t place; (place = key.find(StoreMark)) != std::string::npos;)
            key.erase(place, StoreMark.size());
        return key;
    }
};

} // namespace lantern
