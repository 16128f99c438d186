/*
 * Runs the pages of the daily dungeon and the boss raid from one class, with their differences
 * held in two DailyBattleInfo objects. Refresh shows the stage, reward and tickets. From there the
 * player either enters a real battle or picks a number of sweeps, which are rewarded without a
 * battle and end in the same kind of result screen. The page does not deduct tickets itself; for a
 * sweep it passes the count to the grant function.
 */
#include "features/dungeons/screens/DailyBattlePage.h"

#include "battle/BattleHost.h"
#include "battle/BattleRewards.h"
#include "core/constants/Dungeons.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/arena/screens/UIPopupCharArenaGlobal.h"
#include "features/dungeons/screens/EnterBattle.h"
#include "features/dungeons/screens/UIPopupBuyDungeon.h"
#include "features/events/StoryProgress.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "player/CharDeck.h"
#include "player/PlayerData.h"
#include "player/PlayerProfile.h"
#include "tables/GameText.h"
#include "ui/shared/AutoButton.h"
#include "ui/shared/ResultScreen.h"
#include "ui/shared/UIGoodsItem.h"
#include "ui/UIManager.h"

namespace lantern {

// Pages keep a reference to these objects, so they have to live as long as the program. A sweep of
// three adds three to the story progress here, but one for the boss raid.
const DailyBattleInfo DailyDungeon{.type = BattleType::DAILY_DUNGEON,
                                   .name = TextId::DailyDungeon,
                                   .ticket = GoodsType::DAILY_DUNGEON_TICKET,
                                   .reward = GoodsType::DAILY_DUNGEON_COIN,
                                   .ticketsPerDay = GameConstants::DailyDungeonTicketRefill,
                                   .getStageIndex = [] { return Player().Profile().GetDailyDungeonIndex(); },
                                   .getReward = GetDailyDungeonReward,
                                   .grant = GrantDailyDungeonRewardAsync,
                                   .story = StoryProgressType::DAILY_DUNGEON,
                                   .bStoryCountsSweeps = true};
const DailyBattleInfo BossRaid{.type = BattleType::BOSS_RAID,
                               .name = TextId::BossRaid,
                               .ticket = GoodsType::BOSS_RAID_TICKET,
                               .reward = GoodsType::BOSS_RAID_COIN,
                               .ticketsPerDay = GameConstants::BossRaidTicketRefill,
                               .getStageIndex = [] { return Player().BossRaidDice().GetIndex(); },
                               .getReward = GetBossRaidReward,
                               .grant = GrantBossRaidRewardAsync,
                               .story = StoryProgressType::BOSS_RAID_DUNGEON,
                               .bStoryCountsSweeps = false};

void DailyBattlePage::OnCreate()
{
    Bind("btnEnter", &DailyBattlePage::Enter);
    Bind("btnSweep", &DailyBattlePage::OnClickSweep);
    // Only the boss raid has an auto button and teams of its own; the rest of the setup would look
    // for parts that belong to that page.
    if (m_info.type != BattleType::BOSS_RAID)
        return;
    Find("btnAuto").AddComponent<AutoButton>();
    Find<Button>("BtnDeck").SetOnClick([] { Open<UIPopupCharArenaGlobal>(DeckKind::BOSS_RAID); });
}

void DailyBattlePage::Refresh(ListScroll /*scroll*/)
{
    const double tickets = Player().Profile().GetGoods(m_info.ticket);
    // The reward of a single clear, while a sweep asks for the reward of its whole count.
    const auto reward = m_info.getReward(Player(), 1);
    SetText("Clear/TextStep", GameUtil::Format(GetText(TextId::StageNumber), m_info.getStageIndex() + 1));
    Find("Reward/Item1").GetOrAddComponent<UIGoodsItem>().Reset(RewardEntry(m_info.reward, reward));
    SetText("Ticket/TextTicket", fmt::format("{}/{}", tickets, m_info.ticketsPerDay));
    SetShown("Ticket/Noti", tickets > 0);
    // The dimmed marks are only for show: both click handlers check the tickets again.
    SetShown("btnEnter/Dimmed", tickets <= 0);
    SetShown("btnSweep/Dimmed", tickets <= 0);
    if (m_info.type == BattleType::BOSS_RAID) {
        Find<AutoButton>("btnAuto").Reset(AutoOptions::BossRaid);
        SetShown("BtnDeck/Noti", Player().BossRaidDice().NeedsDeck());
    } else {
        SetText("TextStage", GameUtil::Format(GetText(TextId::EnemyStage), GetDailyDungeonTarget(Player())));
    }
}

// Can be called from outside the page as well as by the button, so the conditions are checked
// here. Unfilled teams are reported before missing tickets.
void DailyBattlePage::Enter()
{
    if (m_info.type == BattleType::BOSS_RAID && !Player().BossRaidDeck().AreAllDecksFilled())
        return ShowMessage(TextId::FillAllTeams);
    if (Player().Profile().GetGoods(m_info.ticket) <= 0)
        return ShowMessage(TextId::NoTickets);
    EnterBattleAsync(m_info.type).Forget();
}

// Needs tickets but, unlike entering, no filled teams, since no battle is fought.
void DailyBattlePage::OnClickSweep()
{
    const auto tickets = static_cast<std::int64_t>(Player().Profile().GetGoods(m_info.ticket));
    // The goods are held as a floating-point number; the cast drops any fraction, so less than one
    // whole ticket counts as none.
    if (tickets <= 0)
        return ShowMessage(TextId::NoTickets);
    // The dialog gets the number of tickets held and calls back with the chosen count.
    Open<UIPopupBuyDungeon>(GetText(m_info.name), m_info.ticket, tickets,
                            [this](int count) { SweepAsync(count).Forget(); });
}

// The reward is worked out once, before anything is granted, so the amount given and the amount
// shown are the same. The result waits for the grant to finish. The code after the wait still
// reads the page's info, so the page has to outlive the task.
Task<> DailyBattlePage::SweepAsync(int count)
{
    const std::int64_t reward = m_info.getReward(Player(), count);
    Player().Story().AddProgress(m_info.story, m_info.bStoryCountsSweeps ? count : 1);
    co_await m_info.grant(Player(), reward, count, Player().Profile().GetServerTimeDay());
    // No battle took place, so a won outcome is put together by hand for the result screen.
    ShowResult({.outcome = {.type = m_info.type, .bWin = true}, .reward = reward}, true);
}

} // namespace lantern
