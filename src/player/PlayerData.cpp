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
#include "player/PlayerFields.h"
#include "player/PlayerHost.h"
#include "player/PlayerProfile.h"
#include "player/ServerConfig.h"
#include "player/shared/DocumentFields.h"
#include "player/StageDropProgress.h"
#include "player/UserStateFlags.h"

#include <string_view>
#include <utility>

namespace lantern {

namespace {

PlayerHost& GetNullHost()
{
    static PlayerHost host;
    return host;
}

// Resets to a new player's state.
template <class Record>
void InitRecord(Record& record)
{
    if constexpr (requires { record.Init(); })
        record.Init();
    else if constexpr (requires { record.Clear(); })
        record.Clear();
    else
        record.Reset();
}

void Visit(DocumentFields& /*document*/, std::nullptr_t /*key*/, auto& /*record*/) {} // not saved

template <class Record>
void Visit(DocumentFields& document, std::string_view key, Record& record)
{
    if (key.empty())
        record.VisitFields(document);
    else
        document.Map(key, [&record](DocumentFields& fields) { record.VisitFields(fields); });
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
    :
#define LANTERN_RECORD(Name, Type, key, ...)                                                                           \
    m_##Name(std::make_unique<lantern::Type>(*this __VA_OPT__(, ) __VA_ARGS__)),
      LANTERN_PLAYER_RECORDS(LANTERN_RECORD)
#undef LANTERN_RECORD
          m_serverConfig(std::make_unique<lantern::ServerConfig>()),
      m_host(&GetNullHost())
{
}

PlayerData::~PlayerData() = default;

void PlayerData::SetHost(PlayerHost* host)
{
    m_host = host ? host : &GetNullHost();
}

void PlayerData::ResetAll()
{
#define LANTERN_RECORD(Name, ...) InitRecord(Name());
    LANTERN_PLAYER_RECORDS(LANTERN_RECORD)
#undef LANTERN_RECORD
    m_timeStamp = 0;
}

void PlayerData::Clear()
{
    m_bLoaded = false;
    m_eLoginType = LoginType::NONE;
    SetServerType(ServerType::NONE);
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
    m_secondsUntilTick -= Clock::Get().GetDelta();
    if (m_secondsUntilTick > 0)
        return;
    m_secondsUntilTick = 1;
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
    GuildWar().ResetWeekly();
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
    Guild().SetDoingGuildWarBattle(false); // it was for yesterday's war, whose ticket has expired
    Host().RefreshDots();
    Host().RefreshLobby(LobbyPart::HOT_TIME);
}

// --- the document ---

void PlayerData::VisitFields(DocumentFields& document)
{
    VisitBase(document);
#define LANTERN_RECORD(Name, Type, key, ...) Visit(document, key, Name());
    LANTERN_PLAYER_RECORDS(LANTERN_RECORD)
#undef LANTERN_RECORD
}

void PlayerData::VisitBase(DocumentFields& document)
{
    document.Map(PlayerField::Profile, [this](DocumentFields& fields) {
        Profile().VisitFields(fields);
        fields.Required("TimeStamp", m_timeStamp > 0 ? m_timeStamp : GameUtil::GetServerTimeSeconds(),
                        [this](std::int64_t seconds) { m_timeStamp = seconds; });
        HotTime().VisitFields(fields);
        Characters().VisitDeckIndex(fields);
    });
}

} // namespace lantern
