// A stat on a growth page: its bonus, its level, and the button to upgrade it.
#pragma once

#include "core/StatTypes.h"
#include "ui/shared/LevelUpFlash.h"
#include "ui/shared/RepeatButton.h"
#include "ui/View.h"

#include <functional>

namespace lantern {

class UIPopupGrowStatItem : public View
{
public:
    // `levelUp` is called for each tap, and repeatedly while the button is held.
    void Reset(GrowStatType stat, std::function<void()> levelUp);
    void Refresh() const;

    GrowStatType GetStatType() const { return m_eStat; }
    void ShowLevelUpEf() const;
    void ShowPointIndexEf() const; // the next tier has opened, with a higher maximum level
    void EndHold() const { m_button->Cancel(); }

    void OnCreate() override;
    void OnHide() override { Find("Next").SetOpacity(1); }

private:
    void ShowNext(double bonus) const;

    GrowStatType m_eStat = GrowStatType::NONE;
    RepeatButton* m_button = nullptr;
    LevelUpFlash* m_flash = nullptr;
    std::function<void()> m_levelUp;
};

} // namespace lantern
