// The marks that a guild can bear.
#pragma once

#include "ui/UIPopupBase.h"

#include <functional>

namespace lantern {

class UIPopupGuildCreateMark : public UIPopupBase
{
public:
    void OnCreate() override;
    // `choose` is called with the new one, unless the screen is closed.
    void Reset(int markIndex, std::function<void(int)> choose);

private:
    void MarkSelect(int markIndex);
    void OnClickChange();

    int m_markIndex = 0;
    std::function<void(int)> m_choose;
};

} // namespace lantern
