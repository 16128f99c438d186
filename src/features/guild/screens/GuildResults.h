// Result screens of the guild boss and the guild war. They return to the screen from which the battle began.
#pragma once

#include "ui/shared/ResultScreen.h"

namespace lantern {

class GuildResultScreen : public ResultScreen
{
protected:
    PopupId GetDungeonScreen() const override { return PopupId::UIPopupGuild; }
    void ShowReward(GoodsType second, std::int64_t amount) const; // guild coins, and the same amount of `second`
};

// Only a sweep, which costs tickets, has a reward.
class UIPopupGuildDungeonBossResult : public GuildResultScreen
{
protected:
    void Show(const BattleResult& result) override;
    void ReturnToDungeon(BattleType type) override;
};

class UIPopupGuildDungeonWarResult : public GuildResultScreen
{
protected:
    void Show(const BattleResult& result) override;
    void ReturnToDungeon(BattleType type) override;
};

} // namespace lantern
