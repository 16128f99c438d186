// The dungeon screen: a list of dungeons, and a page each for towers, adventure, trials and other battles.
#pragma once

#include "core/BattleTypes.h"
#include "ui/shared/TabbedScreen.h"

namespace lantern {

class UIPopupDungeon : public TabbedScreen
{
public:
    void OnCreate() override;
    void Reset();
    void OnClickEnter(); // starts the battle that the selected page offers

    // The previous or next unlocked dungeon of the list, which wraps around.
    static BattleType GetNextDungeonBattleType(BattleType kind, int step);

private:
    void ShowFrame(int page) override;
};

} // namespace lantern
