#include "player/PlayerProfile.h"

#include "core/constants/Party.h"
#include "core/constants/Social.h"
#include "core/constants/UnlockStages.h"
#include "core/GameDate.h"
#include "core/GoodsInfo.h"
#include "core/LogUtil.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/events/QuestProgressBook.h"
#include "features/shop/ShopPurchaseState.h"
#include "player/PlayerData.h"
#include "player/PlayerFields.h"
#include "player/PlayerHost.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace lantern {

namespace {

// Moves a stored period key to the current one; true if a new period has begun. Periods never go back, so that setting
// the clock back gains nothing.
bool AdvancePeriod(int& period, int current, int tomorrow)
{
    GameUtil::ClampFuturePeriod(period, current, tomorrow);
    return std::exchange(period, std::max(period, current)) < current;
}

} // namespace

void PlayerProfile::Init()
{
    m_userId.clear();
    m_nickName = GameConstants::DefaultNickName;
    m_level = 1;
    m_exp = 0;
    m_usedGoods.fill(0);
    for (const GoodsType type : EnumMembers<GoodsType>())
        m_goods[type] = GetGoodsInfo(type).perDay;
    m_stage = 1;
    m_stageBest = 1;
    m_serverTimeDay = GameUtil::GetServerDateKey();
    m_serverTimeWeek = GameUtil::GetNextMondayDate();
    m_serverTimeMonth = GameUtil::GetServerYearMonth();
    m_gameStartDay = 0;
    m_useCash = 0;
    m_bDeviceInfoSent = false;
    m_dailyDungeonIndex = 0;
    m_profileId = GameConstants::StartCharacterIds.front();
    m_costumeId = 0;
}

std::string PlayerProfile::GetNickName() const
{
    return m_nickName.empty() ? std::string(GameConstants::DefaultNickName) : m_nickName;
}

// --- level and stage ---

void PlayerProfile::SetLevel(std::int64_t level)
{
    m_level = level;
    if (level < 1)
        LogUtil::Log("nLevel < 1");
    Host().RefreshLobby(LobbyPart::NICKNAME);
    if (level % 10 == 0)
        Host().RefreshDots();
}

double PlayerProfile::GetRequiredExp() const
{
    return static_cast<double>(m_level * m_level) * 10 + 9000000;
}

void PlayerProfile::SetExp(double exp)
{
    constexpr int MaxLevelUps = 500;
    m_exp = exp;
    for (int count = 0; count < MaxLevelUps && m_exp >= GetRequiredExp(); ++count) {
        m_exp -= GetRequiredExp();
        SetLevel(m_level + 1);
    }
    Host().RefreshLobby(LobbyPart::EXP);
}

void PlayerProfile::SetStage(std::int64_t stage)
{
    m_stage = stage;
    if (stage < 1)
        LogUtil::Log("nStage < 1");
    if (m_stageBest < stage)
        SetStageBest(stage);
}

void PlayerProfile::SetStageBest(std::int64_t stage)
{
    m_stageBest = stage;
    if (stage < 1)
        LogUtil::Log("nStageBest < 1");
    if (stage % 10 != 0)
        return;
    Host().RefreshDots();
    if (stage == GameConstants::GuildUnlockStage)
        Host().RefreshLobby(LobbyPart::GUILD);
    if (std::ranges::find(GameConstants::SlotUnlockStages, stage) != GameConstants::SlotUnlockStages.end())
        Host().RefreshLobby(LobbyPart::CHAR_SLOTS);
}

// --- goods ---

void PlayerProfile::SetGoods(GoodsType type, double amount)
{
    const double spent = m_goods[type] - amount;
    if (spent > 0) {
        m_usedGoods[type] += spent;
        if (type == GoodsType::GOLDEN_KEY)
            Player().Quests().AddQuestProgress(QuestProgressKind::USE_GOLDEN_KEY, static_cast<std::int64_t>(spent));
    }
    constexpr double MaxAmount = std::numeric_limits<double>::max();
    if (amount < 0)
        LogUtil::Log("{} < 0", amount);
    if (amount > MaxAmount)
        LogUtil::Log("{} > long.MaxValue", amount);
    m_goods[type] = amount > 0 ? std::min(amount, MaxAmount) : 0;
    if (type == GoodsType::GOLD || type == GoodsType::CRYSTAL)
        Host().RefreshLobby(LobbyPart::GOODS);
}

UpgradeResult PlayerProfile::RefundForCrystals(GoodsType type, double spent, double crystals)
{
    if (spent <= 0)
        return UpgradeResult::NothingToDo;
    if (GetGoods(GoodsType::CRYSTAL) < crystals)
        return UpgradeResult::NotEnough;
    AddGoods(GoodsType::CRYSTAL, -crystals);
    AddGoods(type, spent);
    return UpgradeResult::Done;
}

void PlayerProfile::UndoSpending(GoodsType type, double amount)
{
    m_usedGoods[type] -= amount;
    AddGoods(type, amount);
}

void PlayerProfile::ClearGoods(GoodsType type)
{
    m_goods[type] = 0;
    m_usedGoods[type] = 0;
}

// --- periods ---

void PlayerProfile::Tick()
{
    const bool bMonth = AdvancePeriod(m_serverTimeMonth, GameUtil::GetServerYearMonth(),
                                      GameUtil::GetServerYearMonth(GameUtil::GetTomorrow()));
    if (bMonth)
        Player().ResetMonthly();
    const bool bWeek = AdvancePeriod(m_serverTimeWeek, GameUtil::GetNextMondayDate(),
                                     GameUtil::GetNextMondayDate(GameUtil::GetTomorrow()));
    if (bWeek)
        Player().ResetWeekly();
    const int lastDay = m_serverTimeDay;
    const bool bDay = AdvancePeriod(m_serverTimeDay, GameUtil::GetServerDateKey(), GameUtil::GetDateNumberAfterDays(1));
    if (bDay)
        Player().ResetDaily(lastDay);
    if (bMonth || bWeek || bDay)
        Host().SaveInBackground();
}

void PlayerProfile::DailyReset()
{
    for (const GoodsType type : EnumMembers<GoodsType>())
        if (const int perDay = GetGoodsInfo(type).perDay; perDay > GetGoods(type))
            SetGoods(type, perDay);
}

void PlayerProfile::SpendDailyTickets(GoodsType ticket, int count, int day)
{
    const int kept = day < m_serverTimeDay ? GetGoodsInfo(ticket).perDay : 0;
    AddGoods(ticket, -std::clamp<double>(GetGoods(ticket) - kept, 0, count));
}

// --- notifications ---

bool PlayerProfile::HasDailyDungeonCoinNotice() const
{
    return m_stageBest >= GameConstants::DailyDungeonUnlockStage &&
           Player().ShopPurchases().HasAvailableFreeProduct(ShopType::DAILY_DUNGEON_COIN);
}

bool PlayerProfile::HasDailyDungeonTicketNotice() const
{
    return m_stageBest >= GameConstants::DailyDungeonUnlockStage && GetGoods(GoodsType::DAILY_DUNGEON_TICKET) > 0;
}

bool PlayerProfile::HasDungeonNotice() const
{
    return HasDailyDungeonCoinNotice() || HasDailyDungeonTicketNotice() || Player().TouchDungeon().HasNotice() ||
           Player().AvoidDungeon().HasNotice();
}

// --- serialization ---

void PlayerProfile::VisitFields(DocumentFields& fields)
{
    if (fields.IsWriting() && m_gameStartDay == 0)
        m_gameStartDay = GameUtil::GetServerDateKey();

    fields.Required(PlayerField::NickName, GetNickName(), [this](std::string name) { SetNickName(std::move(name)); });
    fields.WriteOnly(PlayerField::UserId, m_userId);
    fields.Required(PlayerField::Level, m_level, [this](std::int64_t level) { SetLevel(level); });
    fields.Required("UserEXP", m_exp, [this](double exp) { SetExp(exp); });
    for (const GoodsType type : EnumMembers<GoodsType>()) {
        const std::string key(EnumName(type));
        if (!GetGoodsInfo(type).inProfile || !fields.Holds(key))
            continue;
        fields.Required(key, m_goods[type]);
        fields.Required(key + "_Used", m_usedGoods[type]);
    }
    fields.Required(PlayerField::StageBest, m_stageBest, [this](std::int64_t stage) { SetStageBest(stage); });
    fields.Required("Stage", m_stage, [this](std::int64_t stage) { SetStage(stage); });
    fields.Required("ServerTimeDay", m_serverTimeDay);
    fields.Required("ServerTimeWeek", m_serverTimeWeek);
    fields.Required("ServerTimeMonth", m_serverTimeMonth);
    fields.Required("UseCash", m_useCash);
    fields.Required("GameStartDay", m_gameStartDay);
    fields.Optional("DailyDungeonIndex", m_dailyDungeonIndex);
    fields.Required(PlayerField::ProfileId, m_profileId);
    fields.Optional(PlayerField::CostumeId, m_costumeId);
}

} // namespace lantern
