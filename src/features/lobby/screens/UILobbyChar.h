// A party slot: its hero, with HP and the skill's cooldown. Some slots unlock with the player's best stage.
#pragma once

#include "engine/async/Task.h"
#include "ui/battle/HpGauge.h"
#include "ui/View.h"

namespace lantern {

class UILobbyChar : public View
{
public:
    void Reset(int index);
    void OnCreate() override;
    void OnUpdate() override;

private:
    int GetUnlockStage() const; // 0: always unlocked
    Task<> ShowUnlockedAsync();
    void OnClickSlot();

    int m_nIndex = 0;
    bool m_bLocked = false; // at the last Reset
    HpGauge m_gauge;
    SceneObject* m_die = nullptr;
    Image* m_coolTime = nullptr;
};

} // namespace lantern
