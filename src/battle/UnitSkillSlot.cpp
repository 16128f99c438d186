#include "battle/UnitSkillSlot.h"

#include "tables/TableManager.h"

#include <algorithm>
#include <array>
#include <span>

namespace lantern {

namespace {
// Skills that can't be used in the first moment of a fight.
constexpr std::array HeldBack = {21101, 21103, 21105};
constexpr float HeldBackSeconds = 1.2f;
constexpr std::array StartOnCooldown = {24002, 24142, 24182};

bool IsOneOf(std::span<const int> ids, int id)
{
    return std::ranges::find(ids, id) != ids.end();
}

const std::vector<SkillRow>& FindRows(int skillId)
{
    static const std::vector<SkillRow> harmless(1);
    const std::vector<SkillRow>& rows = Tables().GetSkillRows(skillId);
    return rows.empty() ? harmless : rows;
}
} // namespace

UnitSkillSlot::UnitSkillSlot(const SkillSlotTiming& timing) : m_rows(&FindRows(timing.skillId)), m_timing(&timing)
{
    if (IsOneOf(HeldBack, timing.skillId))
        m_timer = HeldBackSeconds;
    else if (IsOneOf(StartOnCooldown, timing.skillId))
        StartCooldown();
}

void UnitSkillSlot::Tick(float seconds)
{
    if (m_timer > 0)
        m_timer -= seconds;
}

} // namespace lantern
