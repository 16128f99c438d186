// Base of screens that are mainly a list: it begins at its start when the screen opens, and then stays where the player
// has scrolled it.
#pragma once

#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class ListScreen : public UIPopupBase
{
public:
    void Reset() { Show(ListScroll::ToStart); }
    void Refresh() override { Show(ListScroll::Keep); }

protected:
    virtual void Show(ListScroll scroll) = 0;
};

} // namespace lantern
