#include "features/shop/screens/PurchaseManager.h"

#include "cloud/CloudStoreService.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "engine/device/Device.h"
#include "engine/device/Paths.h"
#include "engine/services/PracticeStore.h"
#include "features/shop/screens/UIPracticeStore.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerProfile.h"
#include "player/ServerConfig.h"
#include "tables/TableManager.h"
#include "ui/GameManager.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <charconv>
#include <fmt/chrono.h>
#include <ranges>

namespace lantern {

namespace {

const ShopProductRow* FindProduct(const std::string& id)
{
    int number = 0;
    std::from_chars(id.data(), id.data() + id.size(), number);
    return Tables().GetShopProduct(number);
}

std::vector<StoreProduct> MakeCatalogue()
{
    std::vector<StoreProduct> catalogue;
    for (const ShopType category : EnumMembers<ShopType>())
        for (const ShopProductRow& product : Tables().GetShopProducts(category))
            if (product.GetBuyType() == ShopBuyType::CASH)
                catalogue.push_back({std::to_string(product.GetId()), product.GetBuyPrice()});
    return catalogue;
}

// Marks a transaction as being granted (RAII).
struct InProgress
{
    std::map<std::string, std::string>& transactions;
    const std::string id;
    ~InProgress() { transactions.erase(id); }
};

PurchaseReceipt BuildReceipt(const StorePurchase& purchase)
{
    return {purchase.transactionId, purchase.productId, GetSystemDescription(),
            fmt::format("{:%Y/%m/%d %H:%M:%S}", fmt::gmtime(purchase.date))};
}

} // namespace

PurchaseManager& PurchaseManager::Instance()
{
    static PurchaseManager manager(
        Cloud(), std::make_unique<PracticeStore>(Paths::Get().profile / "store.db", AskInPracticeStore));
    return manager;
}

PurchaseManager::PurchaseManager(CloudStoreService& cloud, std::unique_ptr<PurchaseStore> store)
    : m_cloud(cloud),
      m_store(std::move(store))
{
}

void PurchaseManager::Init()
{
    if (!IsForSale())
        return;
    m_store->Open(m_cloud.Player().GetUserServerKey(), MakeCatalogue(),
                  [this](StorePurchase purchase) { GrantPurchaseAsync(std::move(purchase)).Forget(); });
}

bool PurchaseManager::IsInitialized() const
{
    return m_store->IsOpen(m_cloud.Player().GetUserServerKey()) && IsForSale();
}

bool PurchaseManager::IsForSale() const
{
    return m_cloud.Player().ServerConfig().HasPracticeShop();
}

std::string PurchaseManager::GetLocalizedPrice(int productId) const
{
    return IsInitialized() ? m_store->GetPrice(std::to_string(productId)) : "";
}

void PurchaseManager::ShowFailure(const std::string& reason)
{
    m_cloud.Host().ShowPopupOK(GameUtil::Format(GetText(TextId::PurchaseFailed), reason));
}

// --- buying ---

void PurchaseManager::Buy(int productId, bool bAsk)
{
    if (!IsForSale())
        return m_cloud.Host().ShowPopupOK(GetText(TextId::PaidShopClosed));
    const std::string product = std::to_string(productId);
    // Checked first: a purchase that is paid but not granted yet would be charged twice.
    if (!IsInitialized() || std::ranges::count(m_inProgress | std::views::values, product) > 0)
        return m_cloud.Host().ShowPopupOK(GetText(TextId::StoreNotReady));
    if (bAsk && m_cloud.Player().GetLoginType() == LoginType::GUEST)
        return UIManager::Instance().ShowPopupYesNo(GetText(TextId::AskBuyAsGuest),
                                                    [this, productId] { Buy(productId, false); });
    BuyAsync(product).Forget();
}

Task<> PurchaseManager::BuyAsync(std::string productId)
{
    const StoreResult result = co_await m_store->Buy(std::move(productId));
    if (!result.error.empty())
        ShowFailure(result.error);
}

// --- what has been paid ---

// Waits until the world has saved the goods, without a time limit. If the session ends before that, the purchase stays
// unconfirmed, and the store delivers it again at the next sign-in.
Task<> PurchaseManager::GrantPurchaseAsync(StorePurchase purchase)
{
    if (!m_cloud.Player().IsLoaded() || !m_inProgress.emplace(purchase.transactionId, purchase.productId).second)
        co_return;
    const InProgress inProgress{m_inProgress, purchase.transactionId};

    const ShopProductRow* product = FindProduct(purchase.productId);
    if (!product)
        co_return ShowFailure("Product Fail 2");
    const TaskScope timeout = m_cloud.Requests().GetTimeoutScope();
    const bool bGranted = co_await m_cloud.HasReceiptAsync(purchase.transactionId);
    RewardList rewards;
    if (!bGranted) {
        CountPurchase(*product);
        rewards = co_await m_cloud.ApplyRewardsAsync(product->GetRewards().CopyPositive(), RewardAddType::USER_SHOP,
                                                     false, {BuildReceipt(purchase)});
    }
    m_store->Confirm(purchase.transactionId);
    if (bGranted)
        co_return;
    if (timeout.IsCancelled()) // the player went on, and may be in a match
        co_await m_cloud.Host().AwaitIdlePlayerAsync();
    m_cloud.Host().ShowPopupBuyComplete(std::move(rewards));
}

void PurchaseManager::CountPurchase(const ShopProductRow& product)
{
    PlayerProfile& profile = m_cloud.Player().Profile();
    profile.SetUseCash(profile.GetUseCash() + product.GetBuyPrice());
    profile.AddGoods(GoodsType::MILEAGE, product.GetMileage());
    m_cloud.Player().ShopPurchases().CountPurchase(product);
}

// --- a restart delivers unconfirmed purchases again ---

void PurchaseManager::AskRestorePurchases()
{
    if (IsInitialized())
        UIManager::Instance().ShowPopupYesNo(GetText(TextId::AskRestorePurchases),
                                             [] { GameManager::Instance().SaveAndReStart().Forget(); });
}

} // namespace lantern
