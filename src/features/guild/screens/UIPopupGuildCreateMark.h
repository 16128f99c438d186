// Picks a guild's mark.
#pragma once

#include "ui/UIPopupBase.h"

#include <functional>

namespace lantern {

class UIPopupGuildCreateMark : public UIPopupBase
{
public:
    void OnCreate() override;
    // `onPick` is called with the new mark, but not when the screen is just closed.
    void Reset(int markIndex, std::function<void(int)> onPick);

private:
    void MarkSelect(int markIndex);
    void OnClickChange();

    int m_markIndex = 0;
    std::function<void(int)> m_onPick;
};

} // namespace lantern
