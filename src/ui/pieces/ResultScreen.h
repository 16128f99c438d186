// Base of the screens that say how a match ended. They close by themselves after a moment: then the party goes back to
// the road, and where nothing else is open the dungeons are shown again.
//
//     void UIPopupTowerResult::Reset(const BattleResult& result) { ...; BeginCountdown(); }
//     void UIPopupTowerResult::ReturnToDungeon() { Open<UIPopupTowerView>(); }
#pragma once

#include "ui/UIPopupBase.h"

namespace lantern {

class ResultScreen : public UIPopupBase
{
public:
    void OnClickEsc() override;
    void OnUpdate() override;

protected:
    // The seconds that are left are counted on "TextOutTime". After a sweep nobody has to go back from anywhere.
    void BeginCountdown(bool bSweep = false, double seconds = 3);

    virtual void ReturnToDungeon() {}             // opens what belongs over the list of dungeons
    virtual bool IsAuto() const { return false; } // the next match begins by itself, whatever else is open

private:
    double m_seconds = -1;
    int m_shownSeconds = 0;
    bool m_bSweep = false;
};

} // namespace lantern
