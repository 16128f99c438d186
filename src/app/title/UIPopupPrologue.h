// The introduction for new players: four pictures with text.
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupPrologue : public UIPopupBase
{
public:
    void Reset();
    void OnClickEsc() override; // shows the next page; the last one leads into the game

private:
    void ShowPage(int page);

    int m_nIndex = 0;
};

} // namespace lantern
