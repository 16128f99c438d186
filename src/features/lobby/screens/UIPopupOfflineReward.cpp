#include "features/lobby/screens/UIPopupOfflineReward.h"

#include "battle/BattleModeManager.h"
#include "core/constants/Time.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/events/QuestProgressBook.h"
#include "features/shop/AdBuffState.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenClasses.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lantern {

LANTERN_SCREEN(UIPopupOfflineReward);

namespace {

constexpr std::int64_t MaxSeconds = GameConstants::SecondsPerDay;
constexpr int MaxFailedAdverts = 3; // then the reward is doubled without one
constexpr float SpawnTimer = 0.9f;  // so that the first enemies spawn at once
constexpr float KillShare = 0.5f;   // of the kills during play

std::string FormatTime(std::int64_t seconds)
{
    const std::int64_t minutes = std::max<std::int64_t>(1, seconds / 60);
    const std::string& minute = GetText(TextId::MinutesSuffix);
    if (minutes < 60)
        return fmt::format("{}{}", minutes, minute);
    return fmt::format("{}{} {:02}{}", minutes / 60, GetText(TextId::HoursSuffix), minutes % 60, minute);
}

} // namespace

void UIPopupOfflineReward::OnCreate()
{
    Bind("BtnAD", &UIPopupOfflineReward::OnClickAD);
    Bind("BtnOk", &UIPopupOfflineReward::ReceiveAsync, 1);
}

void UIPopupOfflineReward::Reset()
{
    const PlayerData& player = Player();
    m_seconds = std::clamp<std::int64_t>(GameUtil::GetServerTimeSeconds() - player.GetTimeStamp(), 0, MaxSeconds);
    m_kills = std::llround(static_cast<float>(m_seconds * GameConstants::IdleKillRate) * KillShare);
    m_rewards = ComputeStageRewards(player, m_kills, player.Profile().GetStage());
    m_failedAdverts = 0;
    m_bClaimed = false;

    SetText("Time/TextTime", FormatTime(m_seconds));
    SetText("Time/TextDesc", fmt::format("[{}]", GetText(TextId::OfflineTimeLimit)));
    SetText("Item (1)/Text", GameUtil::FormatBigNumber(m_rewards.gold));
    SetText("Item (2)/Text", GameUtil::FormatBigNumber(m_rewards.exp));
    SetText("Item (3)/Text", GameUtil::FormatThousands(m_rewards.crystal));
    SetText("Item (4)/Text", GameUtil::FormatThousands(m_rewards.cloverDrop));
    SetShown("BtnOk", !player.ShopPurchases().HasBoughtProduct50001());
}

Task<> UIPopupOfflineReward::OnClickAD()
{
    const bool bWatched = co_await Player().Host().ShowAdvertAsync();
    if (!bWatched && ++m_failedAdverts < MaxFailedAdverts)
        co_return;
    if (!bWatched)
        ShowMessage(TextId::DoubledWithoutAd, 5);
    co_await ReceiveAsync(2);
}

// Closes the screen even if saving fails, so that the reward can't be claimed twice.
Task<> UIPopupOfflineReward::ReceiveAsync(int factor)
{
    if (std::exchange(m_bClaimed, true))
        co_return;
    PlayerData& player = Player();
    const auto amount = [factor](double single) { return static_cast<std::int64_t>(single * factor); };
    RewardList rewards{{GoodsType::GOLD, amount(m_rewards.gold)},
                       {GoodsType::EXP, amount(m_rewards.exp)},
                       {GoodsType::CRYSTAL, amount(m_rewards.crystal)},
                       {GoodsType::CLOVER_DROP, amount(m_rewards.cloverDrop)}};
    player.Profile().Tick(); // a new week, which resets quests, waits for this screen to close
    player.Quests().AddProgressAllWindows(QuestProgressKind::MONSTER_KILL, factor * m_kills);
    player.Quests().AddProgressAllWindows(QuestProgressKind::GAME_PLAY_TIME, m_seconds / 60);
    player.AdBuffs().AddExpAsync(factor * m_kills);
    ObjectManager::Instance().UnLoadObject(&GetObject());
    BattleModeManager::Get().GetTeam(TeamSide::ENEMY).SetSpawnTimer(SpawnTimer);
    player.ClearOfflineTime(); // in one save with the reward
    co_await player.Host().ApplyRewardsAsync(std::move(rewards), RewardAddType::USER_QUEST);
}

} // namespace lantern
