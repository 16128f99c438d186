/*
 * Runs timed buffs that level up from kills. Activate writes an end time, IsActive compares it
 * with the server time, and Tick compares the result with the previous tick to decide whether
 * stats need recalculating. AddExpAsync feeds kills to the running buffs.
 */
#include "features/shop/AdBuffState.h"

#include "core/constants/Events.h"
#include "core/constants/Time.h"
#include "core/GameDate.h"
#include "core/LogUtil.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lantern {

// --- one buff ---

void AdBuffRecord::SetLevel(std::int64_t level)
{
    if (level < 0)
        LogUtil::Log("nLevel < 0");
    m_level = std::max<std::int64_t>(level, 0);
}

// Subtracts the requirement before raising the level, because GetExpRequired depends on the level.
// At level 0, 5200 experience meets the 5000 needed and leaves level 1 with 200.
void AdBuffRecord::SetExp(std::int64_t exp)
{
    m_exp = exp;
    if (m_exp < GetExpRequired())
        return;
    m_exp -= GetExpRequired();
    SetLevel(m_level + 1);
}

std::int64_t AdBuffRecord::GetExpRequired() const
{
    // Level 0 needs 5000, level 9 needs 50000 and level 10 needs 60000. Level 41 needs 990000, and
    // from level 42 the cap of 1000000 applies.
    return m_level < 10 ? 5000 * m_level + 5000 : std::min<std::int64_t>(1000000, 30000 * m_level - 240000);
}

void AdBuffRecord::VisitFields(DocumentFields& fields)
{
    fields.Required("Time", m_time);
    fields.Required("Free", m_bFree);
    // The level goes before the experience, since SetExp measures against the requirement of the
    // level held at that moment.
    fields.Optional("Level", m_level, [this](std::int64_t level) { SetLevel(level); });
    fields.Optional("EXP", m_exp, [this](std::int64_t exp) { SetExp(exp); });
}

// --- all four ---

bool AdBuffState::IsActive(AdBuffType type) const
{
    return Player().ShopPurchases().HasBoughtProduct50001() || GetEndTime(type) >= GameUtil::GetServerTimeSeconds();
}

float AdBuffState::GetStartBonusPercent() const
{
    const std::int64_t best = Player().Profile().GetStageBest();
    // A best stage of 1 gives 1000 percent and 9999 gives 1, as fractions round up. From 10000 on
    // there is no bonus.
    return best > 9999 ? 0 : static_cast<float>(std::ceil((10000 - best) * 0.1));
}

void AdBuffState::Tick()
{
    const std::int64_t latestEnd = GameUtil::GetServerTimeSeconds() + GameConstants::SecondsPerHour;
    for (AdBuffRecord& buff : m_buffs)
        buff.SetTime(std::min(buff.GetTime(), latestEnd));

    EnumArray<AdBuffType, bool> active{};
    for (const AdBuffType type : EnumMembers<AdBuffType>())
        active[type] = IsActive(type);
    if (std::exchange(m_active, active) != active)
        Host().RecalcStats();
}

void AdBuffState::Activate(AdBuffType type)
{
    // Replaces the end time instead of adding to it: with 20 minutes left, a new activation gives
    // 60 minutes, not 80.
    m_buffs[type].SetTime(GameUtil::GetServerTimeSeconds() + GameConstants::SecondsPerHour);
    Host().RecalcStats();
    Host().RefreshDots();
}

void AdBuffState::AddExpAsync(std::int64_t kills)
{
    bool bLevelUp = false;
    for (const AdBuffType type : EnumMembers<AdBuffType>()) {
        AdBuffRecord& buff = m_buffs[type];
        if (buff.GetLevel() >= GameConstants::AdBuffMaxLevel || !IsActive(type))
            continue;
        const std::int64_t before = buff.GetLevel();
        buff.SetExp(buff.GetExp() + kills);
        bLevelUp |= buff.GetLevel() != before;
    }
    // Experience that doesn't complete a level triggers no save here.
    if (bLevelUp)
        Host().SaveInBackground();
}

void AdBuffState::VisitFields(DocumentFields& document)
{
    document.Map("AdBuff", [this](DocumentFields& fields) {
        for (const AdBuffType type : EnumMembers<AdBuffType>())
            fields.Map(ToInt(type), [this, type](DocumentFields& buff) { m_buffs[type].VisitFields(buff); });
    });
}

} // namespace lantern
