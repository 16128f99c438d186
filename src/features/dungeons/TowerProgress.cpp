/*
 * Looks up the table rows for the current index of each tower, and picks the hero that guards a
 * floor of the character tower.
 */
#include "features/dungeons/TowerProgress.h"

#include "core/constants/Party.h"
#include "features/characters/CharacterCollection.h"
#include "player/PlayerData.h"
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

int TowerCharProgress::GetBoss(int floor) const
{
    const std::vector<int>& heroes = Player().Characters().GetGradeIds(GameConstants::TopRarity);
    // The heroes repeat in a cycle that starts at the eighth: with ten of them, floor 0 gets index
    // 7 and floor 3 index 0. The list must not be empty.
    return heroes.at(static_cast<size_t>(floor + 7) % heroes.size());
}

} // namespace lantern
