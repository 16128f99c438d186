// A page of the dungeons' screen. It is made when it is shown for the first time.
#pragma once

#include "ui/shared/RowList.h"
#include "ui/View.h"

namespace lantern {

class DungeonPage : public View
{
public:
    virtual void Reset(ListScroll scroll) = 0; // shows how things stand
    virtual void Enter() {}                    // the battle that it offers
    virtual void Rewind() {}                   // the screen has been opened anew
};

} // namespace lantern
