// Floor selection of a tower. There are two towers: one of monsters, and one with a hero as boss on every floor.
#pragma once

#include "features/dungeons/screens/DungeonPage.h"
#include "features/dungeons/screens/StageLadder.h"

namespace lantern {

class RecyclingList;

class TowerPage : public DungeonPage
{
public:
    explicit TowerPage(BattleType type) : m_ladder(GetStageLadder(type)) {}

    void OnCreate() override;
    void Reset(ListScroll scroll) override;

private:
    void ShowFloor(SceneObject& row, int floor) const;

    const StageLadder& m_ladder;
    RecyclingList* m_floors = nullptr;
    int m_count = 0;
};

} // namespace lantern
