// Updates the player's records before and after a match: opponents, rewards, tickets, the next stage, ratings, progress
// and saves.
#pragma once

#include "battle/BattleHost.h"
#include "core/FeatureTypes.h"

#include <memory>

namespace lantern {

class GuildWarMember;
class PlayerData;
class RewardTrack;
struct DungeonInfo;

class PlayerMatch
{
public:
    explicit PlayerMatch(PlayerData& player) : m_player(player) {}

    Task<> BeginRoundAsync(BattleType type, int round);
    Task<BattleResult> EndAsync(BattleOutcome outcome, int stage);
    void Leave(const BattleOutcome& outcome);
    void AdvanceGuildBoss();

private:
    void AddProgress(GuideProgressType guide, StoryProgressType story);
    Task<> EndDungeonAsync(const DungeonInfo& dungeon, BattleResult& result); // with tickets
    struct Treasure
    {
        BattleResult result;
        bool bDrawn = false;
        bool bAwaited = true; // by EndTreasureAsync, for the result screen
    };
    Task<> EndTreasureAsync(const DungeonInfo& dungeon, BattleResult& result);
    Task<> DrawTreasureAsync(const DungeonInfo& dungeon, std::shared_ptr<Treasure> treasure);
    void EndDuel(const DungeonInfo& arena, BattleResult& result);
    Task<> EndStageLadderAsync(BattleResult& result);
    Task<> EndRewardTrackAsync(RewardTrack& track, double score);
    GuildWarMember* FindGuildWarTarget(); // null if its war is over, or the position has another defender now
    Task<> RegisterGuildWarAttackAsync();
    Task<> EndGuildWarAsync(BattleResult& result);

    PlayerData& m_player;
    int m_day = 0; // on which the match began, as PlayerProfile::GetServerTimeDay
};

} // namespace lantern
