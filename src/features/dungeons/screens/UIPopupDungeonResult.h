// Result screens of the dungeons in the list, the training and the tap hunt (TOUCH_DUNGEON).
#pragma once

#include "features/summon/screens/UIPopupSummonItem.h"
#include "ui/shared/ResultScreen.h"
#include "ui/shared/RowList.h"

namespace lantern {

// Shows an amount of one kind of goods, or only a score.
class UIPopupDungeonResult : public ResultScreen
{
protected:
    void Show(const BattleResult& result) override;
    void ReturnToDungeon(BattleType type) override;
};

// Shows cards of heroes, pets or figures.
class UIPopupTreasureResult : public ResultScreen
{
public:
    void OnCreate() override;

protected:
    void Show(const BattleResult& result) override;
    void ReturnToDungeon(BattleType type) override;

private:
    void ArrangeCards(size_t count) const;

    RowList<UIPopupSummonItem> m_cards;
};

// Shows relics, totems or ifrit stones.
class UIPopupRelicDungeonResult : public ResultScreen
{
protected:
    void Show(const BattleResult& result) override;
    void ReturnToDungeon(BattleType type) override;
};

} // namespace lantern
