// Asks how many tickets to spend at once on quick-clearing a dungeon (a "sweep").
#pragma once

#include "core/GoodsTypes.h"
#include "ui/UIPopupBase.h"

#include <cstdint>
#include <functional>
#include <string>

namespace lantern {

class UIPopupBuyDungeon : public UIPopupBase
{
public:
    void OnCreate() override;
    // `sweep` is called with the number of tickets when the player confirms.
    void Reset(std::string title, GoodsType ticket, std::int64_t tickets, std::function<void(int)> sweep);
    void OnClickUpDown(int step) { SetCount(m_nCount + step); }

private:
    void SetCount(int count);
    void ToggleStartAtMaximum(); // a saved option
    void OnClickOk();

    int m_nCount = 1;
    int m_nCountMax = 1;
    std::function<void(int)> m_sweep;
};

} // namespace lantern
