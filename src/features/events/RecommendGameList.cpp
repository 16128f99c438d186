/*
 * Holds one entry per recommended game of the tables, with a flag for its reward, and tells
 * whether one can be claimed at the player's best stage.
 */
#include "features/events/RecommendGameList.h"

#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

void RecommendGameList::Init()
{
    // Without this, a second Init would append the games again.
    m_entries.clear();
    for (int index = 0; index < Tables().GetRecommendGameCount(); ++index)
        m_entries.emplace_back(Tables().GetRecommendGame(index));
}

bool RecommendGameList::HasReceivable() const
{
    const std::int64_t best = Player().Profile().GetStageBest();
    return std::ranges::any_of(m_entries, [best](const RecommendGameEntry& entry) {
        return !entry.IsReceived() && entry.GetRow().GetStage() <= best;
    });
}

void RecommendGameList::VisitFields(DocumentFields& document)
{
    document.Each("RecommendGame", m_entries);
}

} // namespace lantern
