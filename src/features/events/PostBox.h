// The player's mailbox. Two free mails are renewed every day; monthly products send one a day.
#pragma once

#include "core/FeatureTypes.h"
#include "core/Reward.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

class PostMailEntry
{
public:
    PostMailEntry(PostMailKind kind, int textId, RewardEntry reward) : m_eKind(kind), m_textId(textId), m_reward(reward)
    {
    }

    PostMailKind GetType() const { return m_eKind; }
    int GetTextId() const { return m_textId; }
    const RewardEntry& GetReward() const { return m_reward; }
    bool IsReceived() const { return m_bReceived; }
    void SetReceived(bool bReceived) { m_bReceived = bReceived; }
    // Date and hour (yyyymmddhh) at which a free mail is renewed, or which others show as their expiry.
    int GetTimeKey() const { return m_timeKey; }
    void SetTimeKey(int key) { m_timeKey = key; }
    // Number in the mail's text: hour of a free mail, days left of a monthly product; 9999 for none.
    int GetDayValue() const { return m_dayValue; }
    void SetDayValue(int value) { m_dayValue = value; }

    void Receive(RewardList& rewards);
    bool RefreshDayFree(); // returns true when a free mail was renewed

private:
    PostMailKind m_eKind;
    int m_textId;
    RewardEntry m_reward;
    bool m_bReceived = false;
    int m_timeKey = 0;
    int m_dayValue = 0;
};

class PostBox : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Clear(); // leaves only the two free mails
    void Tick();  // once a second

    std::vector<PostMailEntry>& GetMails() { return m_mails; }
    bool HasReceivable() const;
    // Adds the daily mail of a monthly product; also the larger one that comes with a purchase.
    void AddMonthlyProductMails(PostMailKind kind, bool bPurchase);
    void RemoveReceivedMonthlyMails();
    // Claims all mails.
    RewardList ReceiveAll();

    void VisitFields(DocumentFields& document);

private:
    void AddFreeMail(int hour);
    std::string FormatMails() const;
    void ParseMails(std::string_view text);

    std::vector<PostMailEntry> m_mails;
    std::string m_unknownMails; // as stored by a newer version of the game, for which they are kept
    int m_lastHour = -1;        // of the last check of the free mails
};

} // namespace lantern
