// Stalls on a page of the dungeons' screen: for golden keys, or for the coins of the daily dungeon.
#pragma once

#include "core/GoodsTypes.h"
#include "features/dungeons/screens/DungeonPage.h"

namespace lantern {

class ShopPage : public DungeonPage
{
public:
    explicit ShopPage(ShopType shelf) : m_shelf(shelf) {}

    void Reset(ListScroll scroll) override;

private:
    const ShopType m_shelf;
};

} // namespace lantern
