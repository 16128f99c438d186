// One dungeon or arena: its stages, the rewards of the selected one, and buttons to fight or quick-clear it.
#pragma once

#include "core/BattleTypes.h"
#include "engine/async/Task.h"
#include "features/dungeons/screens/UIPopupDungeonViewItem.h"
#include "ui/shared/AutoButton.h"
#include "ui/shared/RowList.h"
#include "ui/UIPopupBase.h"

namespace lantern {

class UIPopupDungeonView : public UIPopupBase
{
public:
    void OnCreate() override;
    void Reset(BattleType kind);
    void Refresh() override { Show(ListScroll::Keep); }

    void OnClickEnter();

private:
    DungeonProgress& GetRecord() const;
    void Show(ListScroll scroll);
    void ShowStages(ListScroll scroll);
    void ShowButtons();
    void ShowRecord();
    void ShowRank();
    bool IsCleared() const; // the selected stage: then it can be quick-cleared
    bool IsDuel() const;    // an arena: no stages, no quick clear

    void OnClickSweep();
    Task<> SweepAsync(int count);
    void ShiftDungeon(int step);
    void OnClickDeck();
    void OnClickDesc();

    BattleType m_eKind = BattleType::GOLD_DUNGEON;
    RowList<UIPopupDungeonViewItem> m_stages;
    AutoButton* m_auto = nullptr;
};

} // namespace lantern
