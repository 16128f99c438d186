#include "battle/AutoBoss.h"

#include "core/constants/Battle.h"
#include "features/events/GuideProgress.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/UserStateFlags.h"

namespace lantern {

UserStateFlags& AutoBoss::GetFlags() const
{
    return m_player.StateFlags();
}

void AutoBoss::Toggle()
{
    UserStateFlags& flags = GetFlags();
    if (!flags.IsAutoBoss())
        m_player.Guide().AddProgress(GuideProgressType::AUTO_BOSS, 1);
    flags.SetAutoBoss(!flags.IsAutoBoss());
    if (!flags.IsAutoBoss() && flags.GetBossRetryCount() > 0)
        flags.SetBossRetryCount(0);
    m_player.Host().RefreshLobby(LobbyPart::AUTO_BOSS);
}

void AutoBoss::ToggleRetry()
{
    UserStateFlags& flags = GetFlags();
    if (flags.GetBossRetryCount() > 0)
        return flags.SetBossRetryCount(0);
    if (!flags.IsAutoBoss())
        Toggle();
    flags.SetBossRetryCount(GameConstants::BossRetryLimit);
}

void AutoBoss::Stop()
{
    if (GetFlags().IsAutoBoss())
        Toggle();
}

void AutoBoss::CountDefeat()
{
    UserStateFlags& flags = GetFlags();
    if (!flags.IsAutoBoss() || flags.GetLastCountedBossAttempt() == flags.GetBossAttemptCount())
        return;
    flags.SetLastCountedBossAttempt(flags.GetBossAttemptCount());
    if (flags.GetBossRetryCount() > 0)
        flags.SetBossRetryCount(flags.GetBossRetryCount() - 1);
    else
        Toggle();
}

void AutoBoss::CountVictory()
{
    UserStateFlags& flags = GetFlags();
    flags.SetLastCountedBossAttempt(flags.GetBossAttemptCount());
    if (flags.IsAutoBoss() && flags.GetBossRetryCount() > 0)
        flags.SetBossRetryCount(GameConstants::BossRetryLimit);
}

} // namespace lantern
