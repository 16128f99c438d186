// Helpers for the summon screens: what differs between heroes and pets, and the outcome of a summon.
#pragma once

#include "core/FeatureTypes.h"
#include "core/GoodsTypes.h"
#include "player/shared/SummonCollection.h"

namespace lantern {

SummonCollection& GetSummons(SummonType type);
GoodsType GetSummonGoods(SummonType type);
GoodsType GetRandomLegendaryGoods(SummonType type); // a random card of the top rarity
void OpenCardScreen(SummonType type, int id);       // of the hero or pet

// A completed and saved summon, for the screens that show it.
struct SummonOutcome
{
    SummonType type = SummonType::CHAR;
    SummonResult result;
    int count = 0;
    bool bAdvert = false;
};

} // namespace lantern
