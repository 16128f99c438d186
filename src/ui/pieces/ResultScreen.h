// Base of the screens that say how a match ended. They close by themselves after a moment: then the party goes back to
// the road, and where nothing else is open the dungeons are shown again.
//
//     void UIPopupTowerResult::Reset() { ...; BeginResult(); }
//     void UIPopupTowerResult::ReturnToDungeon() { Open<UIPopupTowerView>(); }
#pragma once

#include "ui/pieces/TimedScreen.h"

namespace lantern {

class ResultScreen : public TimedScreen
{
public:
    void OnClickEsc() override;

protected:
    // After a sweep nobody has to go back from anywhere.
    void BeginResult(bool bSweep = false);

    virtual void ReturnToDungeon() {}             // opens what belongs over the list of dungeons
    virtual bool IsAuto() const { return false; } // the next match begins by itself, whatever else is open

private:
    bool m_bSweep = false;
};

} // namespace lantern
