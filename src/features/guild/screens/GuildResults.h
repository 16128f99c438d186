// How the battles of a guild ended. They lead back to where the guild fights.
#pragma once

#include "ui/shared/ResultScreen.h"

namespace lantern {

class GuildResultScreen : public ResultScreen
{
protected:
    PopupId GetOrigin() const override { return PopupId::UIPopupGuild; }
    void ShowReward(GoodsType second, std::int64_t amount) const; // beside the coins
};

// The climb itself pays nothing; only used tickets do.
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
