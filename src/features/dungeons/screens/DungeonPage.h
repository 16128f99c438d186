// Base class for the pages of the dungeon screen. A page is created when it is first shown.
#pragma once

#include "ui/shared/RowList.h"
#include "ui/View.h"

#include <utility>

namespace lantern {

class DungeonPage : public View
{
public:
    virtual void Reset(ListScroll scroll) = 0; // updates everything on the page
    virtual void Enter() {}                    // starts the battle that the page offers
    virtual void OnScreenOpened() {}           // when the dungeon screen is opened again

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
