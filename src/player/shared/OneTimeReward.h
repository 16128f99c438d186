// A reward that each player can claim once: of a notice or a recommended game.
#pragma once

#include "core/Reward.h"
#include "player/shared/DocumentFields.h"

namespace lantern {

template <class Row>
class OneTimeReward
{
public:
    explicit OneTimeReward(const Row& row) : m_row(&row), m_bReceived(row.GetRewards().front().GetMaxCount() == 0) {}

    int GetId() const { return m_row->GetId(); }
    const Row& GetRow() const { return *m_row; }
    bool IsReceived() const { return m_bReceived; } // initially true for an empty reward
    void SetReceived(bool bReceived) { m_bReceived = bReceived; }

    void Receive(RewardList& rewards)
    {
        if (m_bReceived)
            return;
        m_bReceived = true;
        rewards.push_back(m_row->GetRewards().front());
    }

    void VisitFields(DocumentFields& fields) { fields.Required("Receive", m_bReceived); }

private:
    const Row* m_row;
    bool m_bReceived;
};

} // namespace lantern
