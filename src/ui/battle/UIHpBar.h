// HP bar and buff icons of a fighter, above its head. In the lobby's boss panel it shows only the buffs.
#pragma once

#include "ui/battle/HpGauge.h"
#include "ui/battle/IconBuff.h"

#include <vector>

namespace lantern {

class SkillRow;

class UIHpBar : public View
{
public:
    // Whether the unit has a bar above its head. The boss panel shows a single boss, or the sum of the three in a raid,
    // and enemies of the tap hunt need none.
    static bool IsAbove(const BattleUnit& unit);

    void SetBoss();  // for the boss panel, which has its own gauge: only buffs, but more of them
    void SetEnemy(); // colours the gauge
    // Each frame. `shown` collects the buffs that have an icon, so that one on the whole team is shown only once.
    using ShownBuffs = std::vector<const SkillRow*>;
    void Show(const BattleUnit& unit, ShownBuffs& shown);
    // Shows or hides the gauge; buff icons stay. `size`: scale of the gauge relative to them.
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
