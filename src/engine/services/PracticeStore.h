// A sandbox of the purchase store, which takes no money: for desktops. Like a real one, it stores purchases until the
// game confirms them.
#pragma once

#include "engine/services/PurchaseStore.h"

#include <filesystem>
#include <memory>

namespace lantern {

class Sqlite;

class PracticeStore : public PurchaseStore
{
public:
    enum class Answer
    {
        Buy,
        Cancel,
        Decline // by the bank
    };
    using Dialogue = std::function<Task<Answer>(std::string productId)>;

    PracticeStore(std::filesystem::path file, Dialogue ask);
    ~PracticeStore() override;

    void Open(std::string player, std::vector<StoreProduct> products, Delivery deliver) override;
    bool IsOpen(const std::string& player) const override { return m_purchases && player == m_player; }
    std::string GetPrice(const std::string& productId) const override;
    Task<StoreResult> Buy(std::string productId) override;
    void Confirm(const std::string& transactionId) override;

private:
    std::vector<StorePurchase> FindUnconfirmed() const;

    const std::filesystem::path m_file;
    const Dialogue m_ask;
    std::unique_ptr<Sqlite> m_purchases; // null until the store is open
    std::string m_player;
    std::vector<StoreProduct> m_products;
    Delivery m_deliver;
};

} // namespace lantern
