// Chapter selection of the adventure: a road with a lamp for each chapter, lit once the chapter is cleared.
#pragma once

#include "features/dungeons/screens/DungeonPage.h"

namespace lantern {

class RecyclingList;

class AdventurePage : public DungeonPage
{
public:
    void OnCreate() override;
    void Reset(ListScroll scroll) override;

private:
    void ShowRow(SceneObject& row, int index) const;

    RecyclingList* m_rows = nullptr;
};

} // namespace lantern
