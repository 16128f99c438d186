// Base of all screens that open above the title or the lobby.
//
// A screen finds its children in OnCreate. Reset fills it each time it is opened, and may take arguments; one without
// arguments also lets other screens open it by its PopupId. The close button "Esc" calls OnClickEsc.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIPopupBase : public View
{
public:
    void Reset() { Refresh(); } // called when it is opened
    // Shows what has changed. UIManager calls it every second while the screen is open, so it must keep whatever the
    // player has scrolled, selected or typed.
    virtual void Refresh() {}

    virtual void OnClickEsc(); // closes the screen
    // Handles the back key. False passes it on to the screen below.
    virtual bool KeyDownEsc();

    bool IsOpen() const { return IsActive(); }

    // Opened during a battle: it stays open when the next one begins.
    bool IsOpenedInBattle() const { return m_bOpenedInBattle; }
    void SetOpenedInBattle(bool bOpened) { m_bOpenedInBattle = bOpened; }

private:
    bool m_bOpenedInBattle = false;
};

} // namespace lantern
