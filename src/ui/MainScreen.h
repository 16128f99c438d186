// Base of the two main screens, the title and the lobby. One of them is always shown, below all others.
#pragma once

#include "ui/View.h"

namespace lantern {

enum class GoodsType : int; // see core/GoodsTypes.h

class MainScreen : public View
{
public:
    virtual void Reset() {}                       // called when it is shown
    virtual void ShowControls(bool /*bShown*/) {} // hides its buttons while another screen shows the battle
    virtual SceneObject* FindCounter(GoodsType /*goods*/) { return nullptr; } // where the player's amount is shown
    virtual bool CheckEscKey() { return true; } // whether the back key may open the quit dialog
};

} // namespace lantern
