// Four pictures that tell a new player what the night road is.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupPrologue : public UIPopupBase
{
public:
    void Reset();
    void OnClickEsc() override; // the next page, and from the last one into the game

private:
    void ShowPage(int page);

    int m_nIndex = 0;
};

} // namespace lantern
