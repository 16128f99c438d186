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

    // True once an advert has earned its reward, and at once for who has bought the end of all adverts. False when none
    // was ready, which a box has said. Where one is closed too early, the flow that waits for it ends.
    Task<bool> ShowAsync();

private:
    const std::unique_ptr<RewardedAdverts> m_adverts;
    std::int64_t m_lastReload = 0; // server second at which a player who found none made us ask again
};

} // namespace lantern
