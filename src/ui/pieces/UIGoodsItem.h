// The small square that shows a reward or a part of a product, wherever there is one: frame, picture, amount.
#pragma once

#include "core/Reward.h"
#include "ui/View.h"

namespace lantern {

class UIGoodsItem : public View
{
public:
    void Reset(const RewardEntry& entry);
    void ShowEventMark() const { SetShown("Event", true); }
};

} // namespace lantern
