// Offline reward: what the party earned while the player was away. It can't be closed, only claimed; an advert doubles
// it.
#pragma once

#include "engine/async/Task.h"
#include "player/StageRewards.h"
#include "ui/UIPopupBase.h"

#include <cstdint>

namespace lantern {

class UIPopupOfflineReward : public UIPopupBase
{
public:
    void Reset();
    void OnClickEsc() override {}

    void OnCreate() override;

private:
    Task<> OnClickAD();
    Task<> ReceiveAsync(int factor);

    std::int64_t m_seconds = 0;
    std::int64_t m_kills = 0;
    StageRewards m_rewards;
    int m_failedAdverts = 0;
    bool m_bClaimed = false;
};

} // namespace lantern
