// Flags and counters of one-time events (review, invitation, data migration), and the unsaved state of AutoBoss.
#pragma once

#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

namespace lantern {

class UserStateFlags : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init(); // keeps the counters of boss fights, which belong to the run, not to the player

    bool IsReviewReceived() const { return m_bReviewReceived; }
    void SetReviewReceived(bool bReceived) { m_bReviewReceived = bReceived; }
    int GetReviewCount() const { return m_reviewCount; } // how often the player was asked
    void SetReviewCount(int count) { m_reviewCount = count; }
    bool IsInviteFriendReceived() const { return m_bInviteFriendReceived; }
    void SetInviteFriendReceived(bool bReceived) { m_bInviteFriendReceived = bReceived; }
    bool CanReceiveInviteReward() const;
    int GetResetUpdate() const { return m_resetUpdate; } // version of the last one-time migration
    void SetResetUpdate(int version) { m_resetUpdate = version; }

    bool IsAutoBoss() const { return m_bAutoBoss; }
    void SetAutoBoss(bool bAuto) { m_bAutoBoss = bAuto; }
    int GetBossRetryCount() const { return m_bossRetryCount; } // retries left
    void SetBossRetryCount(int count);
    int GetBossAttemptCount() const { return m_bossAttemptCount; }
    void SetBossAttemptCount(int count) { m_bossAttemptCount = count; }
    int GetLastCountedBossAttempt() const { return m_lastCountedBossAttempt; } // attempt that last used a retry
    void SetLastCountedBossAttempt(int attempt) { m_lastCountedBossAttempt = attempt; }

    void VisitFields(DocumentFields& fields);

private:
    bool m_bReviewReceived = false;
    int m_reviewCount = 0;
    bool m_bInviteFriendReceived = false;
    int m_resetUpdate = 0;

    bool m_bAutoBoss = false;
    int m_bossRetryCount = 0;
    int m_bossAttemptCount = 0;
    int m_lastCountedBossAttempt = 0;
};

} // namespace lantern
