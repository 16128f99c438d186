// A stage of a dungeon, in the row of stages to select from.
#pragma once

#include "ui/View.h"

namespace lantern {

class DungeonProgress;

class UIPopupDungeonViewItem : public View
{
public:
    void OnCreate() override;
    void Reset(DungeonProgress& record, int index);

private:
    void OnClickItem() const;

    DungeonProgress* m_record = nullptr;
    int m_index = 0;
};

} // namespace lantern
