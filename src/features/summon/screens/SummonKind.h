// Heroes and pets are summoned alike; what tells them apart on the screen stands here.
#pragma once

#include "core/FeatureTypes.h"
#include "core/GoodsTypes.h"
#include "player/shared/SummonCollection.h"

namespace lantern {

SummonCollection& GetSummons(SummonType type);
GoodsType GetSummonGoods(SummonType type);
void OpenCardScreen(SummonType type, int id); // of the hero or pet

// A summon that is paid, drawn and saved, on its way to the screens that show it.
struct SummonOutcome
{
    SummonType type = SummonType::CHAR;
    SummonResult result;
    int count = 0;
    bool bAdvert = false;
};

} // namespace lantern
