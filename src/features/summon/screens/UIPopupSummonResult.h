// Result screen of a summon, with buttons to summon again, once or automatically.
#pragma once

#include "engine/async/Task.h"
#include "features/summon/screens/SummonUtil.h"
#include "features/summon/screens/UIPopupSummonItem.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class SummonButtons;

class UIPopupSummonResult : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(const SummonOutcome& outcome);
    void Refresh() override; // the buttons
    void OnClickEsc() override;
    void OnUpdate() override;
    void SetAuto(bool bAuto);

private:
    void LightLanterns();
    void SkipLighting();
    void OpenLanterns();
    void Resummon(int count);
    void ResummonByAdvert();
    void ToggleAuto();

    RowList<UIPopupSummonItem> m_cards;
    SummonButtons* m_buttons = nullptr;
    Routine m_lighting;
    double m_resultTime = -100; // time of the previous result
    SummonType m_eType = SummonType::CHAR;
    int m_nSummonCount = 0;
    bool m_bAuto = false;
    double m_autoTime = 0;   // seconds until the next automatic summon
    bool m_bWaiting = false; // for the result of the next summon
};

} // namespace lantern
