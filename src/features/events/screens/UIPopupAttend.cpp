/*
 * Shows the current day of a login pass and its reward steps; both screens share this code and
 * differ only in their pass type.
 */
#include "features/events/screens/UIPopupAttend.h"

#include "core/GameNumber.h"
#include "core/TextId.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"

namespace lantern {

LANTERN_SCREEN(UIPopupAttend);
LANTERN_SCREEN(UIPopupSevenDay);

void DailyRewardScreen::Show(ListScroll scroll)
{
    // Progress counts from 0, so 0 shows as day 1.
    SetText("Pass/TextCur",
            GameUtil::Format(GetText(TextId::CurrentDay), Player().PassProgress().GetPassProgress(m_ePassType) + 1));
    GetObject().GetOrAddComponent<PassStepList>().Reset(m_ePassType, scroll);
}

} // namespace lantern
