/*
 * Shows the tickets held against the cap and the wait for the next one. The wait is worked out
 * once per call, so the text stands still until Reset runs again.
 */
#include "features/dungeons/screens/DungeonTickets.h"

#include "core/DungeonTable.h"
#include "core/GameDate.h"
#include "core/GoodsInfo.h"
#include "core/TextId.h"
#include "features/dungeons/DungeonDataSet.h"
#include "tables/GameText.h"
#include "ui/SpriteAtlasCache.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

void DungeonTickets::Reset(const DungeonProgress& record) const
{
    Find<Image>("Icon").SetSprite(GetSprite(GameUtil::GetGoodsIconName(record.GetInfo().ticket)));
    SetText("TextTicket", fmt::format("{}/{}", record.GetTickets(), DungeonProgress::GetTicketCap()));
    std::int64_t minutes = 0; // no refill is due
    if (record.GetTicketTime() > 0) {
        const std::int64_t seconds = record.GetTicketTime() - GameUtil::GetServerTimeSeconds() + 1;
        // Keeps the wait between 1 minute and one refill period. 150 seconds give 2 minutes if the
        // period is longer; 59 seconds, or a refill time already past, give 1, so the timer stays
        // visible.
        minutes = std::max<std::int64_t>(std::min<std::int64_t>(seconds, DungeonProgress::GetRefillSeconds()) / 60, 1);
    }
    SetShown("BgTime", minutes > 0);
    const auto hours = minutes / 60;
    SetText("BgTime/TextTime", hours > 0 ? fmt::format("{}{} {:02}{}", hours, GetText(TextId::HoursSuffix),
                                                       minutes % 60, GetText(TextId::MinutesSuffix))
                                         : fmt::format("{}{}", minutes, GetText(TextId::MinutesSuffix)));
}

} // namespace lantern
