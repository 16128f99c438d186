// Chapters of the adventure: a road with a lamp for each, lit once it is cleared. Only the current one can be entered.
#pragma once

#include "features/dungeons/screens/StageListPage.h"

namespace lantern {

class RecyclingList;

class AdventurePage : public StageListPage
{
public:
    void OnCreate() override;
    void Refresh(ListScroll scroll) override;

private:
    void ShowRow(SceneObject& row, int index) const;

    RecyclingList* m_rows = nullptr;
};

} // namespace lantern
