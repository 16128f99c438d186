// Shows rewarded adverts.
//
//     if (co_await AdmobManager::Instance().ShowAsync())
//         Activate();
#pragma once

#include "engine/services/RewardedAdverts.h"

#include <cstdint>
#include <memory>

namespace lantern {

class AdmobManager
{
public:
    static AdmobManager& Instance();
    explicit AdmobManager(std::unique_ptr<RewardedAdverts> adverts);

    // Returns true when an advert was watched to its end, or at once with the ad-free product. Returns false, after a
    // message, when none is available. Throws TaskCancelled when the player closes the advert early.
    Task<bool> ShowAsync();

private:
    const std::unique_ptr<RewardedAdverts> m_adverts;
    std::int64_t m_lastReload = 0; // server time in seconds
};

} // namespace lantern
