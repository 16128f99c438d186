// The guild boss. Each victory leads to a stronger one. Sweeping spends tickets without a fight, for a reward that
// depends on the stage reached.
#pragma once

#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupGuildDungeonBoss : public UIPopupBase
{
public:
    void OnCreate() override;
    void Refresh() override;

private:
    void OnClickEnter();
    void OnClickSweep();
    Task<> SweepCount(int count);
};

} // namespace lantern
