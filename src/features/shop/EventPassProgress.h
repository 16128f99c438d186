// Passes: ladders of rewards, each step with a free one and one for buyers of the pass.
#pragma once

#include "core/GoodsTypes.h"
#include "core/Reward.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

#include <cstdint>
#include <map>
#include <vector>

namespace lantern {

class PassLevelRow;

class PassItemState
{
public:
    explicit PassItemState(const PassLevelRow& row) : m_row(&row) {}

    const PassLevelRow& GetRow() const { return *m_row; }
    PassType GetPassType() const;
    bool IsFreeReceived() const { return m_bFreeReceived; }
    void SetFreeReceived(bool bReceived) { m_bFreeReceived = bReceived; }
    bool IsPaidReceived() const { return m_bPaidReceived; }
    void SetPaidReceived(bool bReceived) { m_bPaidReceived = bReceived; }
    bool IsReceived(bool bFree) const { return bFree ? m_bFreeReceived : m_bPaidReceived; }
    void SetReceived(bool bFree, bool bReceived) { (bFree ? m_bFreeReceived : m_bPaidReceived) = bReceived; }

private:
    const PassLevelRow* m_row;
    bool m_bFreeReceived = false;
    bool m_bPaidReceived = false;
};

class EventPassProgress : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;
    using Steps = std::vector<PassItemState>;

    void Init();

    const Steps& GetSteps(PassType pass) const; // by rising goal; empty for a pass that no table lists
    std::int64_t GetPassProgress(PassType pass) const;
    bool IsBought(PassType pass) const;

    bool HasClaimableStep(PassType pass) const;
    bool HasReceivableLevelOrStageStep() const;
    int CountClaimedSteps(PassType pass, bool bFree) const; // they are taken in order
    bool HasAnyClaimed(PassType pass) const;

    // Takes one reward when it is its turn; nothing otherwise.
    RewardList Receive(PassType pass, int step, bool bFree);
    RewardList ReceiveAll(PassType pass);
    // Nothing taken, nothing bought.
    void ResetPass(PassType pass);

    void VisitFields(DocumentFields& document);

private:
    void SetClaimedSteps(PassType pass, bool bFree, int count);

    std::map<PassType, Steps> m_passes;
};

} // namespace lantern
