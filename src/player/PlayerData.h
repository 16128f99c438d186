// The state of the one player who is signed in: every record, at one address for the whole run.
//
//     Player().Profile().AddGoods(GoodsType::CRYSTAL, 100);
//
// A record reaches the others the same way. Include the headers of the records that you use.
#pragma once

#include "core/AppTypes.h"
#include "player/UserParts.h"

#include <cstdint>
#include <memory>
#include <string>

namespace lantern {

class AdBuffState;
class AdvancementProgress;
class AdventureProgress;
class ArenaOpponentList;
class AttendanceState;
class AvoidDungeonRecord;
class BossRaidDiceRoll;
class CharDeck;
class CharacterCollection;
class ChatData;
class CloverState;
class CostumeCollection;
class DungeonDataSet;
class EventPassProgress;
class EventStatus;
class FigureCollection;
class GrowStatData;
class GuideMissionTracker;
class GuideProgress;
class GuildMembership;
class GuildWarService;
class HotTimeState;
class PetCollection;
class PlayerProfile;
class PostBox;
class QuestProgressBook;
class RankingService;
class RecommendGameList;
class RelicCollection;
class ServerConfig;
class SevenDayState;
class ShopPurchaseState;
class StageDropProgress;
class StoryProgress;
class TimedRewardList;
class TouchRewardTrack;
class TowerCharProgress;
class TowerProgress;
class TrainingRewardTrack;
class UserStateFlags;
class DocumentFields;
class PlayerHost;
class ServerRow;

class PlayerData
{
public:
    static PlayerData& Instance();

    PlayerData();
    ~PlayerData();
    PlayerData(const PlayerData&) = delete;
    PlayerData& operator=(const PlayerData&) = delete;

    PlayerProfile& Profile() const { return *m_profile; }
    UserStateFlags& StateFlags() const { return *m_stateFlags; }
    GrowStatData& GrowStats() const { return *m_growStats; }
    CharacterCollection& Characters() const { return *m_characters; }
    CharDeck& ArenaGlobalDeck() const { return *m_arenaGlobalDeck; }
    CharDeck& BossRaidDeck() const { return *m_bossRaidDeck; }
    CostumeCollection& Costumes() const { return *m_costumes; }
    PetCollection& Pets() const { return *m_pets; }
    FigureCollection& Figures() const { return *m_figures; }
    ShopPurchaseState& ShopPurchases() const { return *m_shopPurchases; }
    DungeonDataSet& Dungeons() const { return *m_dungeons; }
    ArenaOpponentList& ArenaOpponents() const { return *m_arenaOpponents; }
    ArenaOpponentList& ArenaGlobalOpponents() const { return *m_arenaGlobalOpponents; }
    AdBuffState& AdBuffs() const { return *m_adBuffs; }
    EventPassProgress& PassProgress() const { return *m_passProgress; }
    QuestProgressBook& Quests() const { return *m_quests; }
    GuideProgress& Guide() const { return *m_guide; }
    StoryProgress& Story() const { return *m_story; }
    GuideMissionTracker& GuideMission() const { return *m_guideMission; }
    AttendanceState& Attendance() const { return *m_attendance; }
    lantern::PostBox& PostBox() const { return *m_postBox; }
    ChatData& Chat() const { return *m_chat; }
    lantern::ServerConfig& ServerConfig() const { return *m_serverConfig; }
    TimedRewardList& TimedRewards() const { return *m_timedRewards; }
    RecommendGameList& RecommendGames() const { return *m_recommendGames; }
    AdvancementProgress& Advancement() const { return *m_advancement; }
    RelicCollection& Relics() const { return *m_relics; }
    EventStatus& Events() const { return *m_events; }
    SevenDayState& SevenDay() const { return *m_sevenDay; }
    CloverState& Clover() const { return *m_clover; }
    RankingService& Rankings() const { return *m_rankings; }
    AdventureProgress& Adventure() const { return *m_adventure; }
    TowerProgress& Tower() const { return *m_tower; }
    TowerCharProgress& TowerChar() const { return *m_towerChar; }
    StageDropProgress& StageDrop() const { return *m_stageDrop; }
    TrainingRewardTrack& Training() const { return *m_training; }
    TouchRewardTrack& TouchDungeon() const { return *m_touchDungeon; }
    AvoidDungeonRecord& AvoidDungeon() const { return *m_avoidDungeon; }
    HotTimeState& HotTime() const { return *m_hotTime; }
    GuildMembership& Guild() const { return *m_guild; }
    BossRaidDiceRoll& BossRaidDice() const { return *m_bossRaidDice; }
    // The player's guild and its war of the day. Not saved with the player: guilds have documents of their own.
    GuildWarService& GuildWar() const { return *m_guildWar; }

    // What stands above the records. Without one nothing is saved or shown.
    PlayerHost& Host() const { return *m_host; }
    void SetHost(PlayerHost* host);

    // Every record to a new player's state, in place.
    void ResetAll();
    // Play on this account ends. The records keep their values until the next ResetAll.
    void Clear();
    void Tick(); // each frame

    // What a new period brings, called when the first second of it is noticed.
    void ResetMonthly();
    void ResetWeekly();
    void ResetDaily(int lastDay); // on which the player was here before

    // The fields of one part of the player's document, for writing and for loading. Loading takes the parts in their
    // order; a part that the document lacks stays as it is.
    void VisitFields(UserParts parts, DocumentFields& document);

    bool IsLoaded() const { return m_bLoaded; }
    void SetLoaded(bool bLoaded) { m_bLoaded = bLoaded; }
    LoginType GetLoginType() const { return m_eLoginType; }
    void SetLoginType(LoginType type) { m_eLoginType = type; }
    ServerType GetServerType() const { return m_eServerType; }
    void SetServerType(ServerType server);
    const ServerRow* GetServerRow() const { return m_serverRow; } // of the last server that was chosen
    std::string GetUserServerKey() const;                         // names the player in documents of several servers
    // Second since which the party has earned something for an absent player, until he takes it; 0 when nothing waits.
    // Every save keeps this time stamp meanwhile: however the game ends, what was earned is there again.
    std::int64_t GetTimeStamp() const { return m_timeStamp; }
    void EndAbsence() { m_timeStamp = 0; } // the next absence counts from the last save

private:
    void VisitPart(UserPart part, DocumentFields& document);
    void VisitBase(DocumentFields& document);

    std::unique_ptr<PlayerProfile> m_profile;
    std::unique_ptr<UserStateFlags> m_stateFlags;
    std::unique_ptr<GrowStatData> m_growStats;
    std::unique_ptr<CharacterCollection> m_characters;
    std::unique_ptr<CharDeck> m_arenaGlobalDeck;
    std::unique_ptr<CharDeck> m_bossRaidDeck;
    std::unique_ptr<CostumeCollection> m_costumes;
    std::unique_ptr<PetCollection> m_pets;
    std::unique_ptr<FigureCollection> m_figures;
    std::unique_ptr<ShopPurchaseState> m_shopPurchases;
    std::unique_ptr<DungeonDataSet> m_dungeons;
    std::unique_ptr<ArenaOpponentList> m_arenaOpponents;
    std::unique_ptr<ArenaOpponentList> m_arenaGlobalOpponents;
    std::unique_ptr<AdBuffState> m_adBuffs;
    std::unique_ptr<EventPassProgress> m_passProgress;
    std::unique_ptr<QuestProgressBook> m_quests;
    std::unique_ptr<GuideProgress> m_guide;
    std::unique_ptr<StoryProgress> m_story;
    std::unique_ptr<GuideMissionTracker> m_guideMission;
    std::unique_ptr<AttendanceState> m_attendance;
    std::unique_ptr<lantern::PostBox> m_postBox;
    std::unique_ptr<ChatData> m_chat;
    std::unique_ptr<lantern::ServerConfig> m_serverConfig;
    std::unique_ptr<TimedRewardList> m_timedRewards;
    std::unique_ptr<RecommendGameList> m_recommendGames;
    std::unique_ptr<AdvancementProgress> m_advancement;
    std::unique_ptr<RelicCollection> m_relics;
    std::unique_ptr<EventStatus> m_events;
    std::unique_ptr<SevenDayState> m_sevenDay;
    std::unique_ptr<CloverState> m_clover;
    std::unique_ptr<RankingService> m_rankings;
    std::unique_ptr<AdventureProgress> m_adventure;
    std::unique_ptr<TowerProgress> m_tower;
    std::unique_ptr<TowerCharProgress> m_towerChar;
    std::unique_ptr<StageDropProgress> m_stageDrop;
    std::unique_ptr<TrainingRewardTrack> m_training;
    std::unique_ptr<TouchRewardTrack> m_touchDungeon;
    std::unique_ptr<AvoidDungeonRecord> m_avoidDungeon;
    std::unique_ptr<HotTimeState> m_hotTime;
    std::unique_ptr<GuildMembership> m_guild;
    std::unique_ptr<BossRaidDiceRoll> m_bossRaidDice;
    std::unique_ptr<GuildWarService> m_guildWar;

    PlayerHost* m_host;
    bool m_bLoaded = false;
    LoginType m_eLoginType = LoginType::NONE;
    ServerType m_eServerType = ServerType::NONE;
    const ServerRow* m_serverRow = nullptr;
    std::int64_t m_timeStamp = 0;
    double m_secondsToTick = 0;
};

inline PlayerData& Player()
{
    return PlayerData::Instance();
}

} // namespace lantern
