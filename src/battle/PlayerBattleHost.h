// The player's side of every battle, on the player's own records: who fights, how far the player has come, what is won.
#pragma once

#include "battle/BattleHost.h"
#include "core/FeatureTypes.h"

namespace lantern {

class Deck;
class GuildWarMember;
class PlayerData;
class RewardTrack;
struct DungeonInfo;
struct StageRewards;

class PlayerBattleHost : public BattleHost
{
public:
    explicit PlayerBattleHost(PlayerData& player) : m_player(player) {}

    std::vector<PartyMember> GetParty(TeamSide side, BattleType type, int round) override;
    int GetMainChar(BattleType type, int round) override;
    int GetPetId(TeamSide side, BattleType type) override;
    StatBlock CalcStats(int charId) override;
    BattleStage GetStage(BattleType type) override;
    bool IsPeaceful() override;

    void Count(BattleDeed deed) override;
    void RewardKill(BattleType type, BattleObserver& observer) override;
    bool IsAutoBoss() override;
    void StopAutoBoss() override;
    void BeginStageBoss() override;
    void EndStageBoss(bool bClear, BattleObserver& observer) override;

    Task<> BeginRoundAsync(BattleType type, int round) override;
    Task<BattleResult> EndMatchAsync(BattleOutcome outcome) override;
    void LeaveMatch(const BattleOutcome& outcome) override;
    void RaiseGuildBoss() override;

private:
    const Deck& GetDeck(BattleType type, int round) const;
    std::vector<PartyMember> GetOpponents(BattleType type, int round);

    void Report(GuideProgressType guide, StoryProgressType story);
    void Pay(const StageRewards& rewards, BattleObserver& observer);
    Task<> EndDungeonAsync(const DungeonInfo& dungeon, BattleResult& result);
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
