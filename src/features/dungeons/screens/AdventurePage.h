// The way through all chapters of the adventure: a lamp for each one, lit when it is cleared.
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
    void ShowBend(SceneObject& bend, int index) const;

    RecyclingList* m_road = nullptr;
};

} // namespace lantern
