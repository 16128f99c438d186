// Training page: seven stats, shown as a string of lanterns, which are raised in turn.
#pragma once

#include "core/StatTypes.h"
#include "ui/shared/RepeatButton.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class GrowTrainingPage : public ScreenPage
{
public:
    void Refresh(ListScroll scroll) override;

    void OnCreate() override;

private:
    void LevelUp();
    void ShowLantern(GrowStatType stat, bool bLit) const;
};

} // namespace lantern
