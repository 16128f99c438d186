#include "ui/shared/LevelResetPopup.h"

#include "core/GameNumber.h"
#include "player/shared/OwnedCard.h"

namespace lantern {

void LevelResetPopup::Reset()
{
    m_card = &FindCard();
    Show(GameUtil::FormatBigNumber(m_card->GetUsedExp()), m_card->GetLevelResetCost());
}

UpgradeResult LevelResetPopup::DoReset()
{
    return m_card->ResetLevel();
}

} // namespace lantern
