// Fills a row in a list of drop rates: the goods, their amount and their probability.
#pragma once

#include "core/GoodsTypes.h"
#include "ui/View.h"

#include <string>

namespace lantern {

struct RateInfo
{
    GoodsType goods;
    int rarity;
    int nameTextId;
    std::string amount;
    float rate; // in percent
};
void ShowRate(const View& row, const RateInfo& info);

} // namespace lantern
