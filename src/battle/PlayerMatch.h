// What a match asks of the player's records before it begins, and leaves behind in them: rewards, tickets, the next
// stage, ratings, counts and saves.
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
    void Report(GuideProgressType guide, StoryProgressType story);
    Task<> EndDungeonAsync(const DungeonInfo& dungeon, BattleResult& result); // of the list of dungeons
    struct Treasure
    {
        BattleResult result;
        bool bDrawn = false;
        bool bAwaited = true; // by the match, which shows it
    };
    Task<> EndTreasureAsync(const DungeonInfo& dungeon, BattleResult& result);
    Task<> DrawTreasureAsync(const DungeonInfo& dungeon, std::shared_ptr<Treasure> treasure);
    void EndDuel(const DungeonInfo& arena, BattleResult& result);
    Task<> EndClimbAsync(BattleResult& result);
    Task<> EndTrackAsync(RewardTrack& track, double score);
    GuildWarMember* FindGuildWarTarget(); // none when another one stands there by now
    Task<> RegisterGuildWarAttackAsync();
    Task<> EndGuildWarAsync(BattleResult& result);

    PlayerData& m_player;
    int m_week = 0; // in which the match began
    int m_day = 0;
};

} // namespace lantern
