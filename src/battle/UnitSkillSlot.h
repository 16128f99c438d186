// A skill of a unit with its cooldown.
#pragma once

#include "tables/HeroRows.h"

#include <vector>

namespace lantern {

class UnitSkillSlot
{
public:
    explicit UnitSkillSlot(const SkillSlotTiming& timing);

    void Tick(float seconds);
    void StartCooldown() { m_timer = GetFirstRow().GetCoolTime(); }

    int GetSkillId() const { return m_timing->skillId; }
    const std::vector<SkillRow>& GetRows() const { return *m_rows; } // one for each effect; not empty
    const SkillRow& GetFirstRow() const { return m_rows->front(); }
    const SkillSlotTiming& GetTiming() const { return *m_timing; }
    bool IsPassive() const { return GetFirstRow().GetActivation() == SkillActivation::PASSIVE; }

    float GetTimer() const { return m_timer; } // remaining cooldown in seconds; ready at 0 or less
    void SetTimer(float seconds) { m_timer = seconds; }
    bool IsReady() const { return m_timer <= 0; }

private:
    const std::vector<SkillRow>* m_rows;
    const SkillSlotTiming* m_timing;
    float m_timer = 0;
};

} // namespace lantern
