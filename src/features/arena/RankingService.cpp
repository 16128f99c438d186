#include "features/arena/RankingService.h"

#include "core/constants/Social.h"
#include "core/constants/UnlockStages.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/TextId.h"
#include "features/dungeons/DungeonDataSet.h"
#include "player/PlayerData.h"
#include "player/PlayerFields.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/shared/RankingRows.h"
#include "tables/GameText.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace lantern {

namespace {

constexpr std::array Rankings = {
    RankingInfo{BattleType::LOBBY_STAGE_BOSS, "Stage", "AAUserData.StageBest", "STAGE", GameConstants::RelicUnlockStage,
                1},
    RankingInfo{BattleType::WORLDBOSS, "WorldBoss", "Dungeon.WORLDBOSS.VN0", "DAMAGE", GameConstants::RelicUnlockStage,
                1},
    RankingInfo{BattleType::ARENA, "Arena", "Dungeon.ARENA.VN0", "RATING", GameConstants::ArenaUnlockStage, 1},
    RankingInfo{BattleType::ARENA_GLOBAL, "ArenaGlobal", "", "RATING", GameConstants::ArenaGlobalUnlockStage, 2},
};

constexpr std::array RewardRanks = {1, 2, 3, 10, 50, 100, 200, 1000}; // the last rank of each reward tier
constexpr int TopRanks = 10;
constexpr int ListedRanks = 1000;

} // namespace

void RankingEntry::VisitFields(DocumentFields& fields)
{
    fields.Required("Rank", m_rank);
    fields.Optional(PlayerField::UserId, m_userId);
    fields.Optional("NickName", m_nickName);
    fields.Optional("Rating", m_value);
    fields.Optional("Level", m_level);
    fields.Optional("Server", m_eServer);
}

std::span<const RankingInfo> RankingService::GetInfos()
{
    return Rankings;
}

const RankingInfo* RankingService::FindRanking(BattleType type)
{
    const auto found = std::ranges::find(Rankings, type, &RankingInfo::type);
    return found != Rankings.end() ? &*found : nullptr;
}

void RankingService::Reset()
{
    for (const RankingInfo& ranking : Rankings)
        m_rankings[ranking.type] = {};
    m_arenaGlobalTop10.clear();
}

const RankingEntry* RankingService::FindByNickname(std::string_view name) const
{
    const auto found = std::ranges::find(m_arenaGlobalTop10, name, &RankingEntry::GetName);
    return found != m_arenaGlobalTop10.end() ? &*found : nullptr;
}

// --- loading ---

double RankingService::GetOwnValue(BattleType type) const
{
    return type == BattleType::LOBBY_STAGE_BOSS ? static_cast<double>(Player().Profile().GetStageBest())
                                                : Player().Dungeons().GetDungeonRecord(type).GetValue(0);
}

RankingEntry RankingService::MakeUnranked(BattleType type) const
{
    const PlayerProfile& profile = Player().Profile();
    RankingEntry mine;
    mine.SetUserId(profile.GetUserId());
    mine.SetNickName(profile.GetNickName());
    mine.SetLevel(profile.GetLevel());
    mine.SetValue(GetOwnValue(type));
    return mine;
}

RankingEntry RankingService::GetMineForDisplay(BattleType type) const
{
    RankingEntry mine = GetMine(type).GetRank() > 0 ? GetMine(type) : MakeUnranked(type);
    mine.SetServer(Player().GetServerType());
    return mine;
}

RankingEntry RankingService::FindMine(BattleType type, const Document& document) const
{
    RankingEntry mine = MakeUnranked(type);
    for (int row = 0; row < ListedRanks; ++row) {
        const Document& listed = document.GetMap(std::to_string(row));
        // In rankings of several servers, one account may have several players.
        const auto server = listed.Get<std::int64_t>("Server", ToInt(Player().GetServerType()));
        if (listed.Get<std::string>(PlayerField::UserId, "") != mine.GetUserId() ||
            server != ToInt(Player().GetServerType()))
            continue;
        mine.SetRank(static_cast<int>(listed.Get<std::int64_t>("Rank", 0)));
        mine.SetLevel(listed.Get("Level", mine.GetLevel()));
        if (const Value* value = listed.Find("Rating"))
            mine.SetValue(value->AsNumber().value_or(mine.GetValue()));
        break;
    }
    return mine;
}

Task<> RankingService::LoadRankingAsync(BattleType type)
{
    const RankingInfo* info = FindRanking(type);
    if (!info)
        co_return;
    const auto document = co_await Host().ReadRankingAsync(type, std::string(info->document));
    Ranking& ranking = m_rankings.at(type);
    ranking.entries = ReadRankingRows<RankingEntry>(document.value_or(Document()));
    if (document)
        ranking.mine = FindMine(type, *document);
    if (type != BattleType::ARENA_GLOBAL)
        co_return;
    m_arenaGlobalTop10.clear();
    std::ranges::copy_if(ranking.entries, std::back_inserter(m_arenaGlobalTop10),
                         [](const RankingEntry& entry) { return entry.GetRank() > 0 && entry.GetRank() <= TopRanks; });
}

Task<> RankingService::LoadAtSignInAsync()
{
    // Both are requested at once: the arena opponents that follow take long on a slow connection.
    Task<> stage = LoadRankingAsync(BattleType::LOBBY_STAGE_BOSS);
    co_await LoadRankingAsync(BattleType::ARENA_GLOBAL);
    co_await stage;
    Host().RefreshLobby(LobbyPart::PROFILE);
}

void RankingService::LoadAtSignIn()
{
    LoadAtSignInAsync().Forget();
}

// --- rewards ---

int RankingService::GetRewardAmount(BattleType type) const
{
    const int rank = GetMine(type).GetRank();
    const auto tier = rank > 0 ? std::ranges::lower_bound(RewardRanks, rank) : RewardRanks.end();
    return GameConstants::RankingRewardTable.at(tier - RewardRanks.begin()) * FindRanking(type)->rewardFactor;
}

bool RankingService::CanReceiveReward(BattleType type, bool bShowMessage) const
{
    const auto refuse = [&](const std::string& reason) {
        if (bShowMessage)
            Host().ShowMessageSystem(reason);
        return false;
    };
    const int unlockStage = FindRanking(type)->unlockStage;
    if (Player().Profile().GetStageBest() < unlockStage)
        return refuse(GameUtil::Format(GetText(TextId::ReachStageToUnlock), unlockStage));
    return GetRewardDate(type) < GameUtil::GetServerDateKey() || refuse(GetText(TextId::AlreadyReceived));
}

void RankingService::Tick()
{
    for (auto& [type, ranking] : m_rankings)
        GameUtil::ClampFuturePeriod(ranking.rewardDate, GameUtil::GetServerDateKey(),
                                    GameUtil::GetDateNumberAfterDays(1));
}

bool RankingService::HasClaimableReward() const
{
    return std::ranges::any_of(Rankings,
                               [this](const RankingInfo& ranking) { return CanReceiveReward(ranking.type, false); });
}

void RankingService::VisitFields(DocumentFields& document)
{
    document.Map("RankingReward", [this](DocumentFields& fields) {
        for (auto& [type, ranking] : m_rankings)
            fields.Map(ToInt(type),
                       [&date = ranking.rewardDate](DocumentFields& reward) { reward.Required("Value", date); });
    });
}

} // namespace lantern
