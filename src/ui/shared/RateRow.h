// A line in a list of chances: what may come, how much of it, and how likely that is.
#pragma once

#include "core/GoodsTypes.h"
#include "ui/View.h"

#include <string>

namespace lantern {

struct RateInfo
{
    GoodsType goods;
    int rarity;
    int name; // text
    std::string amount;
    float rate; // per cent
};
void ShowRate(const View& row, const RateInfo& info);

} // namespace lantern
