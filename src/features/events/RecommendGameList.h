// One-time rewards for opening the store pages of the team's other games.
#pragma once

#include "player/PlayerRecord.h"
#include "player/shared/OneTimeReward.h"
#include "tables/ShopRows.h"

#include <vector>

namespace lantern {

using RecommendGameEntry = OneTimeReward<RecommendGameRow>;

class RecommendGameList : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init();
    std::vector<RecommendGameEntry>& GetEntries() { return m_entries; }
    bool HasReceivable() const;

    void VisitFields(DocumentFields& document);

private:
    std::vector<RecommendGameEntry> m_entries;
};

} // namespace lantern
