// The small square that shows a reward or a part of a product, wherever there is one: frame, picture, amount.
#pragma once

#include "core/Reward.h"
#include "ui/View.h"

#include <string>

namespace lantern {

// Frame and picture of a reward. `id` tells which hero, pet, figure, relic or costume it is.
struct GoodsLook
{
    int rarity;
    std::string icon;
    bool bPortrait; // fills the frame
};
GoodsLook FindGoodsLook(GoodsType type, int id);

class UIGoodsItem : public View
{
public:
    void Reset(const RewardEntry& entry);
    void ShowEventMark() const { SetShown("Event", true); }
};

} // namespace lantern
