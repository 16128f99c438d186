// A ladder of rewards under a record: whenever the best result has reached the target, one step can be claimed, and the
// target rises. Serves the training, touch and avoid dungeons.
#pragma once

#include "core/GoodsTypes.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

namespace lantern {

struct RewardTrackRules
{
    double firstTarget;
    GoodsType goods; // paid for a step
    int reward;
    int unlockStage; // best stage from which it calls for attention
};

class RewardTrack : public PlayerRecord
{
public:
    RewardTrack(PlayerData& player, const RewardTrackRules& rules) : PlayerRecord(player), m_rules(rules) { Reset(); }

    void Reset();

    double GetDamageMax() const { return m_damageMax; } // best result: damage, kills or seconds
    void SetDamageMax(double best) { m_damageMax = best; }
    double GetDamageTarget() const { return m_damageTarget; }
    void SetDamageTarget(double target) { m_damageTarget = target; }
    double GetIndex() const { return m_index; } // steps claimed
    void SetIndex(double index) { m_index = index; }

    bool CanLevelUp() const { return m_damageMax >= m_damageTarget; }
    void LevelUp(); // one step, without its reward
    // One step with its reward; false when the target isn't reached.
    bool Claim();
    // The best result is worth a look: there is one, and it has reached the target.
    bool HasNotice() const;

    void VisitFields(DocumentFields& fields);

protected:
    virtual double GetNextTarget(double target) const { return target + 1; }

private:
    RewardTrackRules m_rules;
    double m_damageMax = 0;
    double m_damageTarget = 0;
    double m_index = 0;
};

} // namespace lantern
