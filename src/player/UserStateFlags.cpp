/*
 * Resets the flags, checks the condition of the invitation reward and maps the saved fields to
 * their keys. Only the four fields in VisitFields reach the document; AutoBoss and the boss
 * counters last no longer than the run.
 */
#include "player/UserStateFlags.h"

#include "core/constants/UnlockStages.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"

namespace lantern {

void UserStateFlags::Init()
{
    m_bReviewReceived = false;
    m_reviewCount = 0;
    m_bInviteFriendReceived = false;
    m_resetUpdate = 0;
    m_bAutoBoss = false;
}

bool UserStateFlags::CanReceiveInviteReward() const
{
    return !m_bInviteFriendReceived && Player().Profile().GetStageBest() >= GameConstants::InviteFriendStage;
}

void UserStateFlags::SetBossRetryCount(int count)
{
    // Stored before the refresh, so that the lobby can read the new count.
    m_bossRetryCount = count;
    Host().RefreshLobby(LobbyPart::AUTO_BOSS);
}

void UserStateFlags::VisitFields(DocumentFields& fields)
{
    // These keys are the stored format: under another name, values in existing documents would no
    // longer be found.
    fields.Optional("ReviewReceive", m_bReviewReceived);
    fields.Optional("ReviewCount", m_reviewCount);
    fields.Optional("InviteFriendReceive", m_bInviteFriendReceived);
    fields.Optional("ResetUpdate", m_resetUpdate);
}

} // namespace lantern
