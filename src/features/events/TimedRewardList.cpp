/*
 * Holds one reward entry per notice of the tables and tells whether one can be claimed. An entry
 * qualifies when it isn't received yet, the player's best stage reaches that of its row, and the
 * server's date lies in the notice's window.
 */
#include "features/events/TimedRewardList.h"

#include "core/GameDate.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "player/shared/Growth.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

void TimedRewardList::Clear()
{
    m_entries.clear();
    for (int index = 0; index < Tables().GetNoticeCount(); ++index)
        m_entries.emplace_back(Tables().GetNotice(index));
}

TimedRewardEntry* TimedRewardList::FindEntry(int id)
{
    const auto found = std::ranges::find(m_entries, id, &TimedRewardEntry::GetId);
    // Points into the vector, so the result is no longer valid after Clear; null if no notice has
    // the id.
    return found != m_entries.end() ? &*found : nullptr;
}

bool TimedRewardList::IsInWindow(const NoticeRow& notice)
{
    return DateWindow{notice.GetDateStart(), notice.GetDate()}.Contains(GameUtil::GetServerDateKey());
}

bool TimedRewardList::HasAvailableEntry() const
{
    const std::int64_t best = Player().Profile().GetStageBest();
    return std::ranges::any_of(m_entries, [best](const TimedRewardEntry& entry) {
        return !entry.IsReceived() && entry.GetRow().GetStage() <= best && IsInWindow(entry.GetRow());
    });
}

void TimedRewardList::VisitFields(DocumentFields& document)
{
    document.Each("Notice", m_entries);
}

} // namespace lantern
