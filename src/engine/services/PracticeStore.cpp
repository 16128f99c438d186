/*
 * Imitates an app store with a SQLite table in which each row is a purchase that the game hasn't
 * confirmed. Buy asks through the dialogue, inserts a row and delivers the purchase; Confirm
 * deletes the row. Open delivers the rows still left for the player, for example after a crash. It
 * has to succeed before Buy or Confirm, which use its database.
 */
#include "engine/services/PracticeStore.h"

#include "engine/device/Clock.h"
#include "engine/device/Crypto.h"
#include "engine/device/Log.h"
#include "engine/device/Paths.h"
#include "engine/documents/Sqlite.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

PracticeStore::PracticeStore(std::filesystem::path file, Dialogue ask) : m_file(std::move(file)), m_ask(std::move(ask))
{
}

PracticeStore::~PracticeStore() = default;

void PracticeStore::Open(std::string player, std::vector<StoreProduct> products, Delivery deliver)
{
    m_player = std::move(player);
    m_products = std::move(products);
    m_deliver = std::move(deliver);
    std::vector<StorePurchase> waiting;
    try {
        // The database is opened once; a later Open for another player only changes whose rows are
        // found.
        if (!m_purchases) {
            MakePrivateFolder(m_file.parent_path());
            auto purchases = std::make_unique<Sqlite>(m_file);
            purchases->Run("CREATE TABLE IF NOT EXISTS purchase (id TEXT PRIMARY KEY, player TEXT NOT NULL, "
                           "product TEXT NOT NULL, date INTEGER NOT NULL)");
            // Set only when the table exists: after a failure above, IsOpen stays false and the
            // next Open tries again.
            m_purchases = std::move(purchases);
        }
        waiting = FindUnconfirmed();
    } catch (const std::exception& error) {
        LogProblem(fmt::format("Opening the store failed: {}", error.what()));
    }
    // The rows were all read before this, so a delivery may confirm its purchase at once without
    // disturbing a running query.
    for (StorePurchase& purchase : waiting)
        m_deliver(std::move(purchase));
}

std::vector<StorePurchase> PracticeStore::FindUnconfirmed() const
{
    std::vector<StorePurchase> found;
    for (SqlRows rows =
             m_purchases->Select("SELECT id, product, date FROM purchase WHERE player = ? ORDER BY date", m_player);
         rows.Next();)
        found.push_back({std::string(rows.GetText(0)), std::string(rows.GetText(1)),
                         std::chrono::sys_seconds(std::chrono::seconds(rows.GetInteger(2)))});
    return found;
}

std::string PracticeStore::GetPrice(const std::string& productId) const
{
    const auto product = std::ranges::find(m_products, productId, &StoreProduct::id);
    // A price of 499 becomes "$4.99", and 5 becomes "$0.05".
    return product != m_products.end() ? fmt::format("${}.{:02}", product->price / 100, product->price % 100) : "";
}

Task<StoreResult> PracticeStore::Buy(std::string productId)
{
    // Copied before the wait, since Open may change m_player while the dialogue is shown. The
    // purchase belongs to the player who began it.
    const std::string player = m_player;
    const Answer answer = co_await m_ask(productId);
    if (answer != Answer::Buy)
        co_return StoreResult{.error = answer == Answer::Decline ? "PaymentDeclined" : ""};

    // The 16 random bytes become 32 hex digits, the table's primary key.
    StorePurchase purchase{ToHex(RandomBytes(16)), std::move(productId),
                           std::chrono::floor<std::chrono::seconds>(Clock::Get().GetUtcNow())};
    try {
        // Saved before the delivery: if the game ends between the two, the next Open for this
        // player finds the row.
        m_purchases->Write(
            [&] {
                m_purchases->Run("INSERT INTO purchase VALUES (?, ?, ?, ?)", purchase.transactionId, player,
                                 purchase.productId, purchase.date.time_since_epoch().count());
            },
            Durability::PowerCut);
    } catch (const std::exception& error) {
        LogProblem(fmt::format("Saving a purchase failed: {}", error.what()));
        co_return StoreResult{.error = "PurchasingUnavailable"};
    }
    m_deliver(std::move(purchase));
    co_return StoreResult{.bPaid = true};
}

void PracticeStore::Confirm(const std::string& transactionId)
{
    try {
        // An id without a row deletes nothing, so confirming twice does no harm.
        m_purchases->Write([&] { m_purchases->Run("DELETE FROM purchase WHERE id = ?", transactionId); },
                           Durability::PowerCut);
    } catch (const std::exception& error) { // the purchase is delivered again, and can be confirmed then
        LogProblem(fmt::format("Saving the confirmation of a purchase failed: {}", error.what()));
    }
}

} // namespace lantern
