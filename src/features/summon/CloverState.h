// Clover draws: each clover gives a random reward from a loot table.
#pragma once

#include "core/Reward.h"
#include "engine/async/Task.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

#include <cstdint>

namespace lantern {

class DrawTransaction;

class CloverState : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init();
    void ResetDaily();

    int GetCount() const { return m_count; } // advert draws left today
    void SetCount(int count) { m_count = count; }
    bool HasCount() const { return m_count > 0; }
    std::int64_t GetSummonCount() const { return m_summonCount; } // clovers ever drawn
    void SetSummonCount(std::int64_t count) { m_summonCount = count; }

    // Pays, draws and grants the rewards. Returns them for display; none, after a message, if the player can't afford
    // it.
    Task<RewardList> DrawAsync(int count);
    // The same for watching an advert. With the ad-free product, the first one uses up all of the day's advert draws.
    Task<RewardList> DrawByAdvertAsync();

    void VisitFields(DocumentFields& document);

private:
    RewardList Draw(DrawTransaction& draw, int count);

    std::int64_t m_summonCount = 0;
    int m_count = 0;
};

} // namespace lantern
