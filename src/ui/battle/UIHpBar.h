// The small gauge over a fighter, with what acts on it. A boss has it without the gauge, for that stands large in the
// lobby.
#pragma once

#include "ui/battle/HpGauge.h"
#include "ui/battle/IconBuff.h"

#include <vector>

namespace lantern {

class SkillRow;

class UIHpBar : public View
{
public:
    void SetBoss(); // without the gauge
    void SetFoe();
    // Each frame. What acts on a whole party or a heap of monsters is told once: `shown` keeps it from bar to bar.
    using ShownBuffs = std::vector<const SkillRow*>;
    void Show(const BattleUnit& unit, ShownBuffs& shown);
    // Nobody needs a gauge who isn't hurt, but what acts on him is shown. `size`: beside those icons.
    void ShowGauge(bool bShown, float size = 1);

    void OnCreate() override;

private:
    void ShowBuffs(const BattleUnit& unit, ShownBuffs& shown);

    HpGauge m_gauge;
    SceneObject* m_gaugeObject = nullptr;
    SceneObject* m_buffContent = nullptr;
    std::vector<IconBuff*> m_listIconBuff;
    size_t m_iconLimit = 3; // more would cover the neighbours
};

} // namespace lantern
