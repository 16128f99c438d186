// The small gauge over a fighter, with what acts on it. A boss has it without the gauge, for that stands large in the
// lobby.
#pragma once

#include "ui/battle/HpGauge.h"
#include "ui/battle/IconBuff.h"

#include <vector>

namespace lantern {

class UIHpBar : public View
{
public:
    void SetBoss(); // without the gauge
    void SetFoe();
    void Show(const BattleUnit& unit); // each frame
    // Nothing needs a gauge while nobody is hurt, but what acts on him is shown.
    void ShowGauge(bool bShown) { m_gaugeObject->SetActive(bShown); }
    static bool HasIcons(const BattleUnit& unit);

    void OnCreate() override;

private:
    void ShowBuffs(const BattleUnit& unit);

    HpGauge m_gauge;
    SceneObject* m_gaugeObject = nullptr;
    SceneObject* m_buffContent = nullptr;
    std::vector<IconBuff*> m_listIconBuff;
    size_t m_iconLimit = 3; // more would cover the neighbours
};

} // namespace lantern
