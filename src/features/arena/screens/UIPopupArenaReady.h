// Shows both sides for a few seconds before each round in the arena. The round begins when it closes.
#pragma once

#include "core/BattleTypes.h"
#include "engine/async/Task.h"
#include "ui/UIPopupBase.h"

#include <string>

namespace lantern {

class UIPopupArenaReady : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();
    bool KeyDownEsc() override { return true; }
    void OnHide() override;

private:
    void ShowSide(const std::string& path, TeamSide side) const;

    Routine m_intro;
};

} // namespace lantern
