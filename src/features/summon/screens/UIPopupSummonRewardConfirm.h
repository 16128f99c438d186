// Shows a single card that the player has received.
#pragma once

#include "core/GoodsTypes.h"
#include "ui/UIPopupBase.h"

#include <string>

namespace lantern {

class UIPopupSummonRewardConfirm : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(std::string title, GoodsType kind, int id, int count) const;
};

} // namespace lantern
