// Clovers: each one that is drawn gives a reward from a table.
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

    // Pays, draws, and gives the rewards. The list is what the caller shows; it is empty when the player can't pay,
    // which was said.
    Task<RewardList> DrawAsync(int count);
    // The same for an advert. With the ad-free product it draws all of the day at once.
    Task<RewardList> DrawByAdvertAsync();

    void VisitFields(DocumentFields& document);

private:
    RewardList Draw(DrawTransaction& draw, int count);

    std::int64_t m_summonCount = 0;
    int m_count = 0;
};

} // namespace lantern
