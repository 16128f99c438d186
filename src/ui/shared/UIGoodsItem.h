// A reward, or a part of a product, as a small square: rarity frame, icon and amount.
#pragma once

#include "core/Reward.h"
#include "ui/View.h"

#include <string>

namespace lantern {

// Frame and icon of a reward. `id` is that of a hero, pet, figure, relic or costume.
struct GoodsLook
{
    int rarity;
    std::string icon;
    bool bPortrait; // the icon fills the frame
};
GoodsLook FindGoodsLook(GoodsType type, int id);

class UIGoodsItem : public View
{
public:
    void Reset(const RewardEntry& entry);
    void ShowEventMark() const { SetShown("Event", true); }
};

} // namespace lantern
