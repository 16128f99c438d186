// Base class for the pages of the dungeon screen that list stages.
#pragma once

#include "ui/shared/TabbedScreen.h"

#include <utility>

namespace lantern {

class StageListPage : public ScreenPage
{
protected:
    // Whether to scroll to the next stage: when the page opens, and when the player has cleared one.
    bool ScrollsTo(int nextStage, ListScroll scroll)
    {
        return std::exchange(m_nextStage, nextStage) != nextStage || scroll == ListScroll::ToStart;
    }

private:
    int m_nextStage = -1;
};

} // namespace lantern
