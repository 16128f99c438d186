// A game is killed at each step of a purchase in turn. The next sign-in delivers what was paid for: once, with one
// receipt.
#include "../cloud/CloudFixture.h"
#include "engine/documents/Sqlite.h"
#include "engine/services/PracticeStore.h"
#include "features/shop/screens/PurchaseManager.h"
#include "Stress.h"

#include <algorithm>
#include <csignal>
#include <cstdio>

namespace lantern {
namespace {

constexpr int Product = 50102; // no limit, one reward
constexpr auto StoreFile = "store.db";

Task<PracticeStore::Answer> Pay(std::string)
{
    co_return PracticeStore::Answer::Buy;
}

// Each access to the world is a step, and so is what the store does before and after it.
class SteppingStore : public PracticeStore
{
public:
    SteppingStore(const std::filesystem::path& folder, const FaultyRules& steps)
        : PracticeStore(folder / StoreFile, Pay),
          m_steps(steps)
    {
    }
    Task<StoreResult> Buy(std::string productId) override
    {
        m_steps.CountDown();
        const StoreResult result = co_await PracticeStore::Buy(std::move(productId));
        m_steps.CountDown();
        co_return result;
    }
    void Confirm(const std::string& transactionId) override
    {
        m_steps.CountDown();
        PracticeStore::Confirm(transactionId);
        m_steps.CountDown();
        ++confirmed;
    }

    std::size_t confirmed = 0;

private:
    const FaultyRules& m_steps;
};

struct Shop
{
    explicit Shop(const std::filesystem::path& folder) : client(folder, "ann")
    {
        auto made = std::make_unique<SteppingStore>(folder, *client.rules);
        store = made.get();
        purchases.emplace(client.cloud, std::move(made));
        EXPECT_TRUE(client.SignIn());
    }
    ~Shop() { client.cloud.Reset(); } // its flows end before the manager goes

    void WaitFor(std::size_t confirmations) const
    {
        EXPECT_TRUE(RunFramesUntil([&] { return store->confirmed >= confirmations; }));
    }

    TestClient client;
    SteppingStore* store = nullptr;
    std::optional<PurchaseManager> purchases;
};

// The game that gets killed.
void Buy(std::span<const std::string> arguments)
{
    Tables().Load(LanguageType::ENG);
    Shop shop(arguments[0]);
    shop.purchases->Init();
    shop.client.rules->fail = [] { std::raise(SIGKILL); };
    shop.client.rules->callsUntilFault = std::stoi(arguments[1]);
    shop.purchases->Buy(Product, false);
    shop.WaitFor(1);
    std::puts("bought");
    std::fflush(stdout);
}
const bool g_added = AddStressProcess("buy", Buy);

std::vector<std::string> FindPaid(const std::filesystem::path& folder)
{
    std::vector<std::string> paid;
    if (!std::filesystem::exists(folder / StoreFile))
        return paid;
    Sqlite store(folder / StoreFile);
    for (SqlRows rows = store.Select("SELECT id FROM purchase"); rows.Next();)
        paid.emplace_back(rows.GetText(0));
    return paid;
}

// Signs in again, and compares what the player has with what was paid for.
void Check(const std::filesystem::path& folder, int step)
{
    const std::vector<std::string> paid = FindPaid(folder);
    Shop shop(folder);
    shop.purchases->Init();
    shop.WaitFor(paid.size());
    EXPECT_TRUE(FindPaid(folder).empty()) << "still unconfirmed after step " << step;

    Document receipts;
    DocumentDatabase(GetWorldFile(), MakeGameWorld()).Read([&](DocumentReader& documents) {
        receipts = documents.Get(shop.client.cloud.GetUserDocument("ReceiptID")).data;
    });
    for (const std::string& transaction : paid)
        EXPECT_TRUE(receipts.Has(transaction)) << "paid for nothing, step " << step;
    const auto purchases = std::ranges::count_if(
        receipts, [](const Document::Field& field) { return field.value.As<Document>() != nullptr; });
    const ShopProductRow& product = *Tables().GetShopProduct(Product);
    const PlayerProfile& profile = shop.client.player.Profile();
    EXPECT_EQ(profile.GetGoods(GoodsType::CRYSTAL), purchases * product.GetRewards().front().GetMaxCount())
        << "step " << step;
    EXPECT_EQ(profile.GetGoods(GoodsType::MILEAGE), purchases * product.GetMileage());
    EXPECT_EQ(profile.GetUseCash(), purchases * product.GetBuyPrice());
}

// Goes through all steps once, however long the run: nothing in them is random.
TEST(KilledPurchases, AreGrantedOnce)
{
    Tables().Load(LanguageType::ENG);
    constexpr int TooManySteps = 60; // a game that can't even start would be killed for ever
    const TestFolder folder;
    int kills = 0;
    for (bool isBought = false; !isBought && !HasFailure(); kills += !isBought) {
        ASSERT_LT(kills, TooManySteps) << "no game comes to the end of a purchase";
        RunningProcess game("buy", {folder.path.string(), std::to_string(kills + 1)});
        isBought = game.ReadLine() == "bought";
        game.Kill();
        Check(folder.path, kills + 1);
    }
    EXPECT_GE(kills, 6) << "a purchase has more steps";
    std::printf("%d games killed while they sold something\n", kills);
}

} // namespace
} // namespace lantern
