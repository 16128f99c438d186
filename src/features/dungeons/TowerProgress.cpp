#include "features/dungeons/TowerProgress.h"

#include "tables/TableManager.h"

namespace lantern {

const TowerRow* TowerProgress::GetTowerRow() const
{
    return Tables().GetTower(GetIndex());
}

const TowerCharRow* TowerCharProgress::GetRow() const
{
    return Tables().GetTowerChar(GetIndex());
}

} // namespace lantern
