/*
 * Fills the gold row and the experience row with the same start bonus, rounded to a whole per
 * cent, so that 50 reads as "+50%".
 */
#include "features/lobby/screens/UIPopupStartBuff.h"

#include "core/TextId.h"
#include "features/shop/AdBuffState.h"
#include "player/PlayerData.h"
#include "tables/GameText.h"
#include "ui/ScreenClasses.h"

#include <fmt/format.h>

namespace lantern {

LANTERN_SCREEN(UIPopupStartBuff);

void UIPopupStartBuff::Refresh()
{
    // The value is already in per cent, so it isn't multiplied by 100.
    const float percent = Player().AdBuffs().GetStartBonusPercent();
    SetText("Grid/Item1/Text", fmt::format("{} +{:.0f}%", GetText(TextId::GoldGain), percent));
    SetText("Grid/Item2/Text", fmt::format("{} +{:.0f}%", GetText(TextId::ExpGain), percent));
}

} // namespace lantern
