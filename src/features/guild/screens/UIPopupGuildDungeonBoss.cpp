/*
 * Runs the guild boss screen, from which the player either fights or sweeps with tickets. Both
 * buttons pass through CanFight, which refuses during another dungeon battle or without a ticket.
 * A sweep asks for a count, has the reward granted, then redraws the screen and opens the result.
 * The displayed reward and the sweep's payout come from the same function, called with a count of
 * 1 or the chosen count.
 */
#include "features/guild/screens/UIPopupGuildDungeonBoss.h"

#include "battle/BattleModeManager.h"
#include "battle/BattleRewards.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "features/dungeons/screens/UIPopupBuyDungeon.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/screens/GuildTicket.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "ui/ScreenClasses.h"
#include "ui/shared/ResultScreen.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/UIManager.h"

namespace lantern {

LANTERN_SCREEN(UIPopupGuildDungeonBoss);

namespace {

// False after a message that says why.
bool CanFight()
{
    const bool bBusy = BattleModeManager::Get().IsInDungeon();
    if (!bBusy && HasGuildTicket(BattleType::GUILD_BOSS))
        return true;
    // A running battle takes precedence: a player who is both busy and out of tickets is told only
    // about the battle.
    ShowMessage(bBusy ? TextId::BattleInProgress : TextId::NoTickets);
    return false;
}

} // namespace

void UIPopupGuildDungeonBoss::OnCreate()
{
    Bind("Tab2/btnEnter", &UIPopupGuildDungeonBoss::OnClickEnter);
    Bind("Tab2/btnSweep", &UIPopupGuildDungeonBoss::OnClickSweep);
}

void UIPopupGuildDungeonBoss::Refresh()
{
    const PlayerData& player = Player();
    SetText("Goods/Text", GameUtil::FormatThousands(player.Profile().GetGoods(GoodsType::GUILD_COIN)));
    SetText("Tab2/Clear/TextStep",
            GameUtil::Format(GetText(TextId::StageNumber), player.Guild().GetDungeonIndex() + 1));
    SetText("TextStage", GameUtil::Format(GetText(TextId::EnemyStage), player.Guild().GetGuildBossStageValue()));

    // This is the reward for one ticket, and both currencies are given in that same amount.
    const std::int64_t reward = GetGuildBossReward(player, 1);
    Find("Tab2/Reward/Item1").GetOrAddComponent<UIGoodsItem>().Reset({GoodsType::GUILD_COIN, reward});
    Find("Tab2/Reward/Item2").GetOrAddComponent<UIGoodsItem>().Reset({GoodsType::GUILD_EMBLEM, reward});

    const bool bBusy = BattleModeManager::Get().IsInDungeon();
    for (const char* button : {"Tab2/btnEnter", "Tab2/btnSweep"}) {
        SetShown(fmt::format("{}/Lock", button), bBusy);
        // The lock means a battle is running, while dimming also covers a lack of tickets. An idle
        // player with no ticket sees dimmed buttons without a lock, and a click that gets through
        // is answered by CanFight.
        SetShown(fmt::format("{}/Dimmed", button), bBusy || !HasGuildTicket(BattleType::GUILD_BOSS));
    }
    ShowGuildTicket(Find("Tab2").GetOrAddComponent<View>(), BattleType::GUILD_BOSS);
    Player().Host().RefreshDots();
}

void UIPopupGuildDungeonBoss::OnClickEnter()
{
    if (CanFight())
        EnterBattleAsync(BattleType::GUILD_BOSS).Forget();
}

void UIPopupGuildDungeonBoss::OnClickSweep()
{
    if (!CanFight())
        return;
    // Goods are held as double, so the cast drops any fraction: 2.5 would offer 2 sweeps.
    const double tickets = Player().Profile().GetGoods(GoodsType::GUILD_DUNGEON_TICKET);
    Open<UIPopupBuyDungeon>(GetText(TextId::GuildBoss), GoodsType::GUILD_DUNGEON_TICKET,
                            static_cast<std::int64_t>(tickets), [this](int count) { SweepCount(count).Forget(); });
}

Task<> UIPopupGuildDungeonBoss::SweepCount(int count)
{
    // Computed once before the wait, so the amount granted is also the amount shown, even if the
    // player's stage changes meanwhile.
    const std::int64_t reward = GetGuildBossReward(Player(), count);
    const bool bPaid = co_await GrantGuildDungeonRewardAsync(Player(), reward, count);
    if (!bPaid)
        co_return OnClickEsc();
    // Redraws before the result covers the screen, so the tickets and coins behind it are already
    // up to date.
    Refresh();
    ShowResult({.outcome = {.type = BattleType::GUILD_BOSS, .bWin = true}, .reward = reward}, true);
}

} // namespace lantern
