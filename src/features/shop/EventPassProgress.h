// Reward passes ("battle passes"). Each step has a free reward, and another one for buyers of the pass.
#pragma once

#include "core/Reward.h"
#include "core/ShopTypes.h"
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

    const Steps& GetSteps(PassType pass) const; // by ascending goal; empty for an unknown pass
    std::int64_t GetPassProgress(PassType pass) const;
    bool IsBought(PassType pass) const;

    bool HasClaimableStep(PassType pass) const;
    bool HasReceivableLevelOrStageStep() const;
    int CountClaimedSteps(PassType pass, bool bFree) const; // steps are claimed in order
    bool HasAnyClaimed(PassType pass) const;

    // Claims a reward. Returns nothing if its goal isn't reached or an earlier step isn't claimed yet.
    RewardList Receive(PassType pass, int step, bool bFree);
    RewardList ReceiveAll(PassType pass);
    // Starts the pass again: no step is claimed, and it has to be bought again.
    void ResetPass(PassType pass);

    void VisitFields(DocumentFields& document);

private:
    void SetClaimedSteps(PassType pass, bool bFree, int count);

    std::map<PassType, Steps> m_passes;
};

} // namespace lantern
