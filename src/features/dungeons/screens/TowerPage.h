// Floor selection of a tower. There are two towers: one of monsters, and one with a hero as boss on every floor.
#pragma once

#include "features/dungeons/screens/StageLadder.h"
#include "features/dungeons/screens/StageListPage.h"

namespace lantern {

class RecyclingList;

class TowerPage : public StageListPage
{
public:
    explicit TowerPage(BattleType type) : m_ladder(GetStageLadder(type)) {}

    void OnCreate() override;
    void Refresh(ListScroll scroll) override;

private:
    void ShowFloor(SceneObject& row, int floor) const;

    const StageLadder& m_ladder;
    RecyclingList* m_floors = nullptr;
    int m_count = 0;
};

} // namespace lantern
