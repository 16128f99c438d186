// Shop page of the dungeon screen, whose products cost golden keys or coins of the daily dungeon.
#pragma once

#include "core/ShopTypes.h"
#include "features/dungeons/screens/DungeonPage.h"

namespace lantern {

class DungeonShopPage : public DungeonPage
{
public:
    explicit DungeonShopPage(ShopType category) : m_eCategory(category) {}

    void Reset(ListScroll scroll) override;

private:
    const ShopType m_eCategory;
};

} // namespace lantern
