// The guild's boss. Each victory leads to a stronger one; tickets are paid by how far the player has come.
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
