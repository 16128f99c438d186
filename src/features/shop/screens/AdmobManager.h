// Watching adverts for rewards.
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

    // True once an advert has been watched, and at once with the ad-free product. False, after a message, when none was
    // available. Closing an advert too early cancels the flow.
    Task<bool> ShowAsync();

private:
    const std::unique_ptr<RewardedAdverts> m_adverts;
    std::int64_t m_lastReload = 0; // server second of the last reload because none was available
};

} // namespace lantern
