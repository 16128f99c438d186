#include "battle/UnitSkillSlot.h"

#include "tables/TableManager.h"

#include <algorithm>
#include <array>
#include <span>

namespace lantern {

namespace {
// Skills with an initial delay, or with a full cooldown at the start of a battle.
constexpr std::array DelayedSkills = {21101, 21103, 21105};
constexpr float InitialDelay = 1.2f;
constexpr std::array SkillsOnCooldown = {24002, 24142, 24182};

bool IsOneOf(std::span<const int> ids, int id)
{
    return std::ranges::find(ids, id) != ids.end();
}

const std::vector<SkillRow>& FindRows(int skillId)
{
    static const std::vector<SkillRow> noEffect(1);
    const std::vector<SkillRow>& rows = Tables().GetSkillRows(skillId);
    return rows.empty() ? noEffect : rows;
}
} // namespace

UnitSkillSlot::UnitSkillSlot(const SkillSlotTiming& timing) : m_rows(&FindRows(timing.skillId)), m_timing(&timing)
{
    if (IsOneOf(DelayedSkills, timing.skillId))
        m_timer = InitialDelay;
    else if (IsOneOf(SkillsOnCooldown, timing.skillId))
        StartCooldown();
}

void UnitSkillSlot::Tick(float seconds)
{
    if (m_timer > 0)
        m_timer -= seconds;
}

} // namespace lantern
