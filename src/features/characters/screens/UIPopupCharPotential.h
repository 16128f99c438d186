// A hero's potential: one option for each ascension. A roll changes all options that aren't locked; holding the button
// repeats it.
#pragma once

#include "engine/async/Task.h"
#include "ui/shared/HoldButton.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class OwnedCharacter;

class UIPopupCharPotentialItem : public View
{
public:
    void Reset(OwnedCharacter& hero, int index) const;
};

class UIPopupCharPotential : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset();
    void Refresh() override;
    void OnUpdate() override;

private:
    Task<> RollAsync(bool bAsk);
    Task<> ToggleLock(int index);
    void OpenRateInfo();

    OwnedCharacter* m_hero = nullptr;
    RowList<UIPopupCharPotentialItem> m_rows;
    HoldButton* m_button = nullptr;
};

} // namespace lantern
