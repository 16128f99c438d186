// Base of every screen that opens over the lobby: how it closes, and what the back key does to it.
//
// A screen finds its children in OnCreate. Reset fills it each time it is opened, and may take arguments; one without
// arguments also lets other screens open it by its PopupId. Refresh shows what has changed. The close button "Esc"
// calls OnClickEsc.
#pragma once

#include "ui/View.h"

namespace lantern {

class UIPopupBase : public View
{
public:
    void Reset() { Refresh(); } // it has just been opened
    virtual void Refresh() {}   // something that it shows has changed

    virtual void OnClickEsc(); // closes the screen
    // True: the key is used up, whether the screen closed or not.
    virtual bool KeyDownEsc();

    bool IsOpen() const { return IsActive(); }

    // Opened while a match ran: it stays open when the next one begins.
    bool IsFromMatch() const { return m_bFromMatch; }
    void SetFromMatch(bool bFromMatch) { m_bFromMatch = bFromMatch; }

private:
    bool m_bFromMatch = false;
};

} // namespace lantern
