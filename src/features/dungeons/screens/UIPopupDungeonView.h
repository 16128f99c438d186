// One dungeon: its stages, what the chosen one brings, and the ways to it: fighting, or clearing it quickly once more.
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
    bool IsCleared() const;
    bool IsDuel() const; // the chosen stage, so that it can be cleared quickly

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
