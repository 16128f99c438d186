// The four advert buffs. A rewarded advert starts one for an hour, during which kills earn it experience and levels.
#pragma once

#include "core/ShopTypes.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

#include <cstdint>

namespace lantern {

class AdBuffRecord
{
public:
    std::int64_t GetTime() const { return m_time; } // server time in seconds at which it ends
    void SetTime(std::int64_t time) { m_time = time; }
    bool GetFree() const { return m_bFree; } // the first activation needs no advert
    void SetFree(bool bFree) { m_bFree = bFree; }
    std::int64_t GetLevel() const { return m_level; }
    void SetLevel(std::int64_t level);
    std::int64_t GetExp() const { return m_exp; }
    void SetExp(std::int64_t exp); // raises the level by one at most
    std::int64_t GetExpRequired() const;

    void VisitFields(DocumentFields& fields);

private:
    std::int64_t m_time = 0;
    bool m_bFree = true;
    std::int64_t m_level = 0;
    std::int64_t m_exp = 0;
};

class AdBuffState : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init()
    {
        m_buffs = {};
        m_active.fill(true); // one may end between the sign-in and the first tick
    }

    bool IsActive(AdBuffType type) const; // always with the ad-free product
    std::int64_t GetLevel(AdBuffType type) const { return m_buffs[type].GetLevel(); }
    std::int64_t GetExp(AdBuffType type) const { return m_buffs[type].GetExp(); }
    std::int64_t GetRequiredExp(AdBuffType type) const { return m_buffs[type].GetExpRequired(); }
    std::int64_t GetEndTime(AdBuffType type) const { return m_buffs[type].GetTime(); }
    bool IsFree(AdBuffType type) const { return m_buffs[type].GetFree(); }
    double GetBonusPercent(AdBuffType type) const { return GetLevel(type) * 3 + 30; } // while it is active
    float GetStartBonusPercent() const; // extra gold and experience on low stages

    void UseFree(AdBuffType type) { m_buffs[type].SetFree(false); }
    void Activate(AdBuffType type); // for an hour from now
    // Updates the party's stats when a buff ends. Shortens end times that a wrong clock has set too far ahead.
    void Tick();
    void AddExpAsync(std::int64_t kills);

    void VisitFields(DocumentFields& document);

private:
    EnumArray<AdBuffType, AdBuffRecord> m_buffs{};
    EnumArray<AdBuffType, bool> m_active{}; // at the last tick
};

} // namespace lantern
