// A tower, floor above floor. There are two: one of monsters, and one with a hero on every floor.
#pragma once

#include "features/dungeons/screens/Climb.h"
#include "features/dungeons/screens/DungeonPage.h"

namespace lantern {

class RecyclingList;

class TowerPage : public DungeonPage
{
public:
    explicit TowerPage(BattleType type) : m_climb(GetClimb(type)) {}

    void OnCreate() override;
    void Reset(ListScroll scroll) override;

private:
    void ShowFloor(SceneObject& row, int floor) const;

    const ClimbInfo& m_climb;
    RecyclingList* m_floors = nullptr;
    int m_count = 0;
};

} // namespace lantern
