// Leaderboards by stage, damage to the world boss, and rating in both arenas. Each pays the player a reward once a day,
// by rank.
#pragma once

#include "core/AppTypes.h"
#include "core/BattleTypes.h"
#include "engine/async/Task.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace lantern {

class RankingEntry
{
public:
    const std::string& GetUserId() const { return m_userId; }
    void SetUserId(std::string id) { m_userId = std::move(id); }
    int GetRank() const { return m_rank; } // 0: not ranked
    void SetRank(int rank) { m_rank = rank; }
    double GetValue() const { return m_value; } // stage, damage or rating
    void SetValue(double value) { m_value = value; }
    std::int64_t GetLevel() const { return m_level; }
    void SetLevel(std::int64_t level) { m_level = level; }
    const std::string& GetName() const { return m_nickName; }
    void SetNickName(std::string name) { m_nickName = std::move(name); }
    ServerType GetServer() const { return m_eServer; } // NONE: unknown
    void SetServer(ServerType server) { m_eServer = server; }

    void VisitFields(DocumentFields& fields);

private:
    std::string m_userId;
    int m_rank = 0;
    double m_value = 0;
    std::int64_t m_level = 0;
    std::string m_nickName;
    ServerType m_eServer = ServerType::NONE;
};

struct RankingInfo
{
    BattleType type;
    std::string_view document;
    std::string_view value; // its field in the players' documents; empty: in those of their arena teams
    std::string_view unit;  // heading of the values
    int unlockStage;        // best stage that the player needs for the reward
    int rewardFactor;
};

class RankingService : public PlayerRecord
{
public:
    explicit RankingService(PlayerData& player) : PlayerRecord(player) { Reset(); }

    static std::span<const RankingInfo> GetInfos(); // in the order of their tabs
    static const RankingInfo* FindRanking(BattleType type);

    void Reset();
    void Tick(); // corrects days in the future, left by a wrong clock

    const std::vector<RankingEntry>& GetRanking(BattleType type) const { return m_rankings.at(type).entries; }
    const RankingEntry& GetMine(BattleType type) const { return m_rankings.at(type).mine; }
    RankingEntry GetMineForDisplay(BattleType type) const;           // with the current values while there is no rank
    const RankingEntry* FindByNickname(std::string_view name) const; // among the ten best of the global arena

    Task<> LoadRankingAsync(BattleType type);
    void LoadAtSignIn(); // the ranks that others see on the player's picture; returns at once

    int GetRewardAmount(BattleType type) const; // crystals
    bool CanReceiveReward(BattleType type, bool bShowMessage) const;
    bool HasClaimableReward() const;
    int GetRewardDate(BattleType type) const { return m_rankings.at(type).rewardDate; } // last one, yyyymmdd
    void SetRewardDate(BattleType type, int date) { m_rankings.at(type).rewardDate = date; }

    void VisitFields(DocumentFields& document);

private:
    struct Ranking
    {
        std::vector<RankingEntry> entries;
        RankingEntry mine;
        int rewardDate = 0;
    };
    double GetOwnValue(BattleType type) const;
    RankingEntry MakeUnranked(BattleType type) const;
    RankingEntry FindMine(BattleType type, const Document& document) const; // rank 0 when it isn't listed
    Task<> LoadAtSignInAsync();

    std::map<BattleType, Ranking> m_rankings;
    std::vector<RankingEntry> m_arenaGlobalTop10;
};

} // namespace lantern
