// Lists the heroes that were ascended together.
#pragma once

#include "features/characters/screens/UIPopupCharItem.h"
#include "ui/shared/AscendAllResult.h"

namespace lantern {

class UIPopupCharTranscendResultAll : public AscendAllResult<UIPopupCharItem>
{
protected:
    void Show(UIPopupCharItem& card, int charId) override;
};

} // namespace lantern
