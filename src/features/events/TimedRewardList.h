// One-time rewards of the notices, which are shown for a limited time.
#pragma once

#include "player/PlayerRecord.h"
#include "player/shared/OneTimeReward.h"
#include "tables/QuestRows.h"

#include <vector>

namespace lantern {

using TimedRewardEntry = OneTimeReward<NoticeRow>;

class TimedRewardList : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Clear();
    std::vector<TimedRewardEntry>& GetEntries() { return m_entries; }
    TimedRewardEntry* FindEntry(int id);
    bool HasAvailableEntry() const;
    static bool IsInWindow(const NoticeRow& notice);

    void VisitFields(DocumentFields& document);

private:
    std::vector<TimedRewardEntry> m_entries;
};

} // namespace lantern
