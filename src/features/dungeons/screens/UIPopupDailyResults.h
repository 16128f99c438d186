// Result screens of the daily dungeon and the boss raid.
#pragma once

#include "ui/shared/ResultScreen.h"

namespace lantern {

class UIPopupDailyDungeonResult : public ResultScreen
{
protected:
    void Show(const BattleResult& result) override;
};

// With "auto" on, the next raid starts by itself.
class UIPopupBossRaidResult : public ResultScreen
{
public:
    void OnCreate() override;

protected:
    void Show(const BattleResult& result) override;
    void ReturnToDungeon(BattleType type) override;
    bool IsAuto() const override;
};

} // namespace lantern
