// How the daily dungeon and the boss raid ended.
#pragma once

#include "ui/shared/ResultScreen.h"

namespace lantern {

class UIPopupDailyDungeonResult : public ResultScreen
{
protected:
    void Show(const BattleResult& result) override;
};

// The next raid may follow by itself.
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
