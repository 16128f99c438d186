// A dungeon in the list of dungeons.
#pragma once

#include "core/BattleTypes.h"
#include "ui/View.h"

namespace lantern {

class UIPopupDungeonItem : public View
{
public:
    void OnCreate() override;
    void Reset(BattleType kind);

private:
    void OnClickItem() const;

    BattleType m_eKind = BattleType::NONE;
};

} // namespace lantern
