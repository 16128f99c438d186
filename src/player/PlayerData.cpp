#include "player/PlayerData.h"

#include "core/GameDate.h"
#include "engine/device/Clock.h"
#include "features/arena/ArenaOpponentList.h"
#include "features/arena/RankingService.h"
#include "features/characters/CharacterCollection.h"
#include "features/characters/CostumeCollection.h"
#include "features/characters/FigureCollection.h"
#include "features/dungeons/AdvancementProgress.h"
#include "features/dungeons/AdventureProgress.h"
#include "features/dungeons/DungeonDataSet.h"
#include "features/dungeons/DungeonRewardTracks.h"
#include "features/dungeons/TowerProgress.h"
#include "features/events/AttendanceState.h"
#include "features/events/EventStatus.h"
#include "features/events/GuideMissionTracker.h"
#include "features/events/GuideProgress.h"
#include "features/events/HotTimeState.h"
#include "features/events/PostBox.h"
#include "features/events/QuestProgressBook.h"
#include "features/events/RecommendGameList.h"
#include "features/events/SevenDayState.h"
#include "features/events/StoryProgress.h"
#include "features/events/TimedRewardList.h"
#include "features/growth/BossRaidDiceRoll.h"
#include "features/growth/GrowStatData.h"
#include "features/growth/RelicCollection.h"
#include "features/guild/GuildMembership.h"
#include "features/guild/GuildWarService.h"
#include "features/pets/PetCollection.h"
#include "features/shop/AdBuffState.h"
#include "features/shop/EventPassProgress.h"
#include "features/shop/ShopPurchaseState.h"
#include "features/social/ChatData.h"
#include "features/summon/CloverState.h"
#include "player/CharDeck.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/ServerConfig.h"
#include "player/shared/DocumentFields.h"
#include "player/StageDropProgress.h"
#include "player/UserStateFlags.h"
#include "tables/TableManager.h"

#include <utility>

namespace lantern {

namespace {

// What these show is counted by the day: one that is open then has to tell.
constexpr PopupId DailyScreens[] = {
    PopupId::UIPopupAttend,      PopupId::UIPopupClover,          PopupId::UIPopupDice,
    PopupId::UIPopupDungeon,     PopupId::UIPopupEvent,           PopupId::UIPopupEventDungeon,
    PopupId::UIPopupGuild,       PopupId::UIPopupGuildDungeonWar, PopupId::UIPopupGuildDungeonBoss,
    PopupId::UIPopupHotTime,     PopupId::UIPopupQuest,           PopupId::UIPopupRanking,
    PopupId::UIPopupRepeatEvent, PopupId::UIPopupRoulette,        PopupId::UIPopupSevenDay,
    PopupId::UIPopupShop,        PopupId::UIPopupShopSpecial,
};

PlayerHost& GetNoHost()
{
    static PlayerHost host;
    return host;
}

} // namespace

PlayerHost& PlayerRecord::Host() const
{
    return m_player.Host();
}

PlayerData& PlayerData::Instance()
{
    static PlayerData player;
    return player;
}

PlayerData::PlayerData()
    : m_profile(std::make_unique<PlayerProfile>(*this)),
      m_stateFlags(std::make_unique<UserStateFlags>(*this)),
      m_growStats(std::make_unique<GrowStatData>(*this)),
      m_characters(std::make_unique<CharacterCollection>(*this)),
      m_arenaGlobalDeck(std::make_unique<CharDeck>(*this, "CharArenaGlobalDeck")),
      m_bossRaidDeck(std::make_unique<CharDeck>(*this, "CharBossRaidDeck")),
      m_costumes(std::make_unique<CostumeCollection>(*this)),
      m_pets(std::make_unique<PetCollection>(*this)),
      m_figures(std::make_unique<FigureCollection>(*this)),
      m_shopPurchases(std::make_unique<ShopPurchaseState>(*this)),
      m_dungeons(std::make_unique<DungeonDataSet>(*this)),
      m_arenaOpponents(std::make_unique<ArenaOpponentList>(*this, BattleType::ARENA)),
      m_arenaGlobalOpponents(std::make_unique<ArenaOpponentList>(*this, BattleType::ARENA_GLOBAL)),
      m_adBuffs(std::make_unique<AdBuffState>(*this)),
      m_passProgress(std::make_unique<EventPassProgress>(*this)),
      m_quests(std::make_unique<QuestProgressBook>(*this)),
      m_guide(std::make_unique<GuideProgress>(*this)),
      m_story(std::make_unique<StoryProgress>(*this)),
      m_guideMission(std::make_unique<GuideMissionTracker>(*this)),
      m_attendance(std::make_unique<AttendanceState>(*this)),
      m_postBox(std::make_unique<lantern::PostBox>(*this)),
      m_chat(std::make_unique<ChatData>(*this)),
      m_serverConfig(std::make_unique<lantern::ServerConfig>()),
      m_timedRewards(std::make_unique<TimedRewardList>(*this)),
      m_recommendGames(std::make_unique<RecommendGameList>(*this)),
      m_advancement(std::make_unique<AdvancementProgress>(*this)),
      m_relics(std::make_unique<RelicCollection>(*this)),
      m_events(std::make_unique<EventStatus>(*this)),
      m_sevenDay(std::make_unique<SevenDayState>(*this)),
      m_clover(std::make_unique<CloverState>(*this)),
      m_rankings(std::make_unique<RankingService>(*this)),
      m_adventure(std::make_unique<AdventureProgress>(*this)),
      m_tower(std::make_unique<TowerProgress>(*this)),
      m_towerChar(std::make_unique<TowerCharProgress>(*this)),
      m_stageDrop(std::make_unique<StageDropProgress>(*this)),
      m_training(std::make_unique<TrainingRewardTrack>(*this)),
      m_touchDungeon(std::make_unique<TouchRewardTrack>(*this)),
      m_avoidDungeon(std::make_unique<AvoidDungeonRecord>(*this)),
      m_hotTime(std::make_unique<HotTimeState>(*this)),
      m_guild(std::make_unique<GuildMembership>(*this)),
      m_bossRaidDice(std::make_unique<BossRaidDiceRoll>(*this)),
      m_guildWar(std::make_unique<GuildWarService>(*this)),
      m_host(&GetNoHost())
{
}

PlayerData::~PlayerData() = default;

void PlayerData::SetHost(PlayerHost* host)
{
    m_host = host ? host : &GetNoHost();
}

void PlayerData::ResetAll()
{
    Profile().Init();
    StateFlags().Init();
    GrowStats().Init();
    Characters().Init();
    ArenaGlobalDeck().Init();
    BossRaidDeck().Init();
    Costumes().Init();
    Pets().Init();
    Figures().Init();
    ShopPurchases().Init();
    Dungeons().Init();
    ArenaOpponents().Init();
    ArenaGlobalOpponents().Init();
    AdBuffs().Init();
    PassProgress().Init();
    Quests().Init();
    Guide().Reset();
    Story().Init();
    GuideMission().Reset();
    Attendance().Init();
    PostBox().Clear();
    Chat().Init();
    TimedRewards().Clear();
    RecommendGames().Init();
    Advancement().Init();
    Relics().Init();
    Events().Clear();
    SevenDay().Init();
    Clover().Init();
    Rankings().Reset();
    Adventure().Init();
    Tower().Init();
    TowerChar().Init();
    StageDrop().Init();
    Training().Init();
    TouchDungeon().Init();
    AvoidDungeon().Init();
    HotTime().Clear();
    Guild().Clear();
    BossRaidDice().Init();
    GuildWar().Clear();
    m_timeStamp = 0;
}

void PlayerData::Clear()
{
    m_bLoaded = false;
    m_eLoginType = LoginType::NONE;
    SetServerType(ServerType::NONE);
}

void PlayerData::SetServerType(ServerType server)
{
    m_eServerType = server;
    if (server != ServerType::NONE)
        m_serverRow = Tables().GetServer(server);
}

std::string PlayerData::GetUserServerKey() const
{
    return Profile().GetUserId() + "_" + std::string(EnumName(m_eServerType));
}

// --- time ---

void PlayerData::Tick()
{
    if (!m_bLoaded)
        return;
    m_secondsToTick -= Clock::Get().GetDelta();
    if (m_secondsToTick > 0)
        return;
    m_secondsToTick = 1;
    Profile().Tick();
    Dungeons().Tick();
    PostBox().Tick();
    AdBuffs().Tick();
    Guild().Tick();
    Rankings().Tick();
}

void PlayerData::ResetMonthly()
{
    ShopPurchases().ResetMonthly();
}

void PlayerData::ResetWeekly()
{
    ShopPurchases().ResetWeekly();
    Quests().ResetRoulette();
    GuildWar().Ranking().Clear();
}

void PlayerData::ResetDaily(int lastDay)
{
    Profile().DailyReset();
    ShopPurchases().ResetDaily(lastDay);
    Clover().ResetDaily();
    Quests().ResetDaily();
    HotTime().ResetDaily();
    SevenDay().ResetDaily();
    Attendance().ResetDaily();
    TouchDungeon().Reset();
    AvoidDungeon().Reset();
    Host().RefreshDots();
    Host().RefreshLobby(LobbyPart::HOT_TIME);
    for (const PopupId screen : DailyScreens)
        Host().RefreshScreen(screen);
}

// --- the document ---

void PlayerData::VisitFields(UserParts parts, DocumentFields& document)
{
    for (const UserPart part : EnumMembers<UserPart>())
        if (parts.Contains(part))
            VisitPart(part, document);
}

void PlayerData::VisitPart(UserPart part, DocumentFields& document)
{
    const auto map = [&document](std::string_view key, auto& record) {
        document.Map(key, [&record](DocumentFields& fields) { record.VisitFields(fields); });
    };
    switch (part) {
    case UserPart::BASE:
        VisitBase(document);
        break;
    case UserPart::ONCE:
        map("AAUserOnce", StateFlags());
        break;
    case UserPart::STAGE_REWARD:
        map("StageRewardData", StageDrop());
        break;
    case UserPart::DUNGEONS:
        map("AdventureData", Adventure());
        map("TowerData", Tower());
        map("TowerCharData", TowerChar());
        map("TrainingData", Training());
        map("TouchDungeonData", TouchDungeon());
        map("AvoidDungeonData", AvoidDungeon());
        Dungeons().VisitFields(document);
        break;
    case UserPart::BOSS_RAID:
        BossRaidDice().VisitFields(document);
        break;
    case UserPart::GROW:
        GrowStats().VisitFields(document);
        break;
    case UserPart::CHARACTERS:
        Characters().VisitFields(document);
        break;
    case UserPart::ARENA_GLOBAL_DECK:
        ArenaGlobalDeck().VisitFields(document);
        break;
    case UserPart::BOSS_RAID_DECK:
        BossRaidDeck().VisitFields(document);
        break;
    case UserPart::PETS:
        Pets().VisitFields(document);
        break;
    case UserPart::COSTUMES:
        Costumes().VisitFields(document);
        break;
    case UserPart::FIGURES:
        Figures().VisitFields(document);
        break;
    case UserPart::RELICS:
        Relics().VisitFields(document);
        break;
    case UserPart::CLOVER:
        Clover().VisitFields(document);
        break;
    case UserPart::SHOP:
        ShopPurchases().VisitFields(document);
        break;
    case UserPart::AD_BUFFS:
        AdBuffs().VisitFields(document);
        break;
    case UserPart::PASSES:
        PassProgress().VisitFields(document);
        break;
    case UserPart::QUESTS:
        Quests().VisitFields(document);
        break;
    case UserPart::GUIDE:
        Guide().VisitFields(document);
        break;
    case UserPart::STORY:
        Story().VisitFields(document);
        break;
    case UserPart::MISSION:
        GuideMission().VisitFields(document);
        break;
    case UserPart::ATTENDANCE:
        Attendance().VisitFields(document);
        break;
    case UserPart::POST:
        PostBox().VisitFields(document);
        break;
    case UserPart::RANKING_REWARD:
        Rankings().VisitFields(document);
        break;
    case UserPart::CHAT_BLOCK:
        Chat().VisitFields(document);
        break;
    case UserPart::NOTICES:
        TimedRewards().VisitFields(document);
        break;
    case UserPart::RECOMMEND_GAMES:
        RecommendGames().VisitFields(document);
        break;
    case UserPart::ADVANCEMENT:
        Advancement().VisitFields(document);
        break;
    case UserPart::EVENTS:
        Events().VisitFields(document);
        break;
    case UserPart::SEVEN_DAY:
        SevenDay().VisitFields(document);
        break;
    case UserPart::GUILD:
        Guild().VisitFields(document);
        break;
    case UserPart::NONE:
    case UserPart::MAX:
        break;
    }
}

void PlayerData::VisitBase(DocumentFields& document)
{
    document.Map("AAUserData", [this](DocumentFields& fields) {
        Profile().VisitFields(fields);
        fields.Required("TimeStamp", m_timeStamp > 0 ? m_timeStamp : GameUtil::GetServerTimeSeconds(),
                        [this](std::int64_t seconds) { m_timeStamp = seconds; });
        HotTime().VisitFields(fields);
        Characters().VisitDeckIndex(fields);
    });
}

} // namespace lantern
