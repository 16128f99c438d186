// Reward track for a personal best in the training, the tap hunt (TOUCH_DUNGEON) or the dodge run (AvoidDungeon):
// reaching the target makes one step claimable, and claiming it raises the target.
#pragma once

#include "core/GoodsTypes.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

namespace lantern {

struct RewardTrackRules
{
    double firstTarget;
    GoodsType goods; // reward of a step
    int reward;      // amount of them
    int unlockStage; // best stage that unlocks the notification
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
    void LevelUp(); // claims a step without its reward
    // Claims a step with its reward; false if the target isn't reached.
    bool Claim();
    // A step is claimable.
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
