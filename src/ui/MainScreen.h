// Base of the two screens that fill the window: the title and the lobby. One of them always stands below everything.
#pragma once

#include "core/GoodsTypes.h"
#include "ui/View.h"

namespace lantern {

class MainScreen : public View
{
public:
    virtual void Reset() {}                       // its scene begins
    virtual void ShowControls(bool /*bShown*/) {} // a screen may want to show what goes on behind them
    virtual SceneObject* FindCounter(GoodsType /*goods*/) { return nullptr; } // shows how many the player has
    virtual bool CheckEscKey() { return true; }                               // the back key may ask whether to quit
};

} // namespace lantern
