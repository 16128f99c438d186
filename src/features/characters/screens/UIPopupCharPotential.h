// Potential of a hero: a random stat bonus for each ascension. Rerolls all of them that aren't locked, repeatedly while
// the button is held.
#pragma once

#include "engine/async/Task.h"
#include "ui/shared/RepeatButton.h"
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
    Task<> RollAsync(bool bConfirm);
    Task<> ToggleLock(int index);
    void OpenRateInfo();

    OwnedCharacter* m_hero = nullptr;
    RowList<UIPopupCharPotentialItem> m_rows;
    RepeatButton* m_button = nullptr;
};

} // namespace lantern
