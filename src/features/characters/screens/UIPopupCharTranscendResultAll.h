// All heroes who have ascended at once.
#pragma once

#include "features/characters/screens/UIPopupCharItem.h"
#include "ui/pieces/RowList.h"
#include "ui/UIPopupBase.h"

#include <vector>

namespace lantern {

class UIPopupCharTranscendResultAll : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(const std::vector<int>& heroes);

private:
    RowList<UIPopupCharItem> m_cards;
};

} // namespace lantern
