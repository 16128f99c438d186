/*
 * Keeps an advert loaded ahead of time: the constructor requests the first one and ShowAsync
 * requests the next after each showing. If none is ready, a new request is made at most about once
 * a minute.
 */
#include "features/shop/screens/AdmobManager.h"

#include "core/GameDate.h"
#include "core/TextId.h"
#include "features/shop/screens/UIHouseAdvert.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "tables/GameText.h"

namespace lantern {

namespace {

constexpr std::int64_t ReloadDelay = 60; // seconds

} // namespace

AdmobManager& AdmobManager::Instance()
{
    static AdmobManager manager(std::make_unique<HouseAdverts>());
    return manager;
}

AdmobManager::AdmobManager(std::unique_ptr<RewardedAdverts> adverts) : m_adverts(std::move(adverts))
{
    m_adverts->Load();
}

Task<bool> AdmobManager::ShowAsync()
{
    if (Player().ShopPurchases().HasBoughtProduct50001())
        co_return true;
    if (!m_adverts->IsReady()) {
        Player().Host().ShowPopupOK(GetText(TextId::AdNotReady));
        // The time starts at 0, so the first failure requests a reload at once.
        if (const std::int64_t now = GameUtil::GetServerTimeSeconds(); now - m_lastReload > ReloadDelay) {
            m_lastReload = now;
            m_adverts->Load();
        }
        co_return false;
    }
    const bool bEarned = co_await m_adverts->Show();
    // Loads before the result is checked, so closing an advert early still prepares the next one.
    m_adverts->Load();
    if (!bEarned)
        throw TaskCancelled{};
    co_return true;
}

} // namespace lantern
