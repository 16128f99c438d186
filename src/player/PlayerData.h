// All records of the signed-in player. Their addresses stay the same for the whole run.
//
//     Player().Profile().AddGoods(GoodsType::CRYSTAL, 100);
//
// PlayerRecords.h lists the records. Include the headers of those that you use.
#pragma once

#include "core/AppTypes.h"
#include "player/PlayerRecords.h"

#include <cstdint>
#include <memory>
#include <string>

namespace lantern {

#define LANTERN_RECORD(Name, Type, ...) class Type;
LANTERN_PLAYER_RECORDS(LANTERN_RECORD)
#undef LANTERN_RECORD
class DocumentFields;
class PlayerHost;
class ServerConfig;

class PlayerData
{
public:
    static PlayerData& Instance();

    PlayerData();
    ~PlayerData();
    PlayerData(const PlayerData&) = delete;
    PlayerData& operator=(const PlayerData&) = delete;

    // Profile(), Characters(), Pets() ...: see PlayerRecords.h.
#define LANTERN_RECORD(Name, Type, ...)                                                                                \
    lantern::Type& Name() const { return *m_##Name; }
    LANTERN_PLAYER_RECORDS(LANTERN_RECORD)
#undef LANTERN_RECORD
    lantern::ServerConfig& ServerConfig() const { return *m_serverConfig; } // set by the operators, not the player

    // Services of the application. Without a host, nothing is saved or shown.
    PlayerHost& Host() const { return *m_host; }
    void SetHost(PlayerHost* host);

    // Resets every record to a new player's state, in place.
    void ResetAll();
    // Signs the player out. The records keep their values until the next ResetAll.
    void Clear();
    void Tick(); // each frame

    // Periodic resets, called by PlayerProfile::Tick in the first second of a new month, week or day.
    void ResetMonthly();
    void ResetWeekly();
    void ResetDaily(int lastDay); // of the last reset

    // Writes or loads the player's document. Loading leaves records unchanged that the document lacks.
    void VisitFields(DocumentFields& document);
    void VisitBase(DocumentFields& document); // only its map "AAUserData"

    bool IsLoaded() const { return m_bLoaded; }
    void SetLoaded(bool bLoaded) { m_bLoaded = bLoaded; }
    LoginType GetLoginType() const { return m_eLoginType; }
    void SetLoginType(LoginType type) { m_eLoginType = type; }
    ServerType GetServerType() const { return m_eServerType; }
    void SetServerType(ServerType server) { m_eServerType = server; }
    std::string GetUserServerKey() const; // unique among all servers
    // Start of the offline time without a reward yet, in server seconds; 0 for none. Saves keep it until the reward is
    // claimed, so that quitting before doesn't lose the reward.
    std::int64_t GetTimeStamp() const { return m_timeStamp; }
    void ClearOfflineTime() { m_timeStamp = 0; } // the next offline time starts with the last save
    // Keeps an earlier start that has no reward yet.
    void StartOfflineTime(std::int64_t start) { m_timeStamp = m_timeStamp > 0 ? m_timeStamp : start; }

private:
#define LANTERN_RECORD(Name, Type, ...) std::unique_ptr<lantern::Type> m_##Name;
    LANTERN_PLAYER_RECORDS(LANTERN_RECORD)
#undef LANTERN_RECORD
    std::unique_ptr<lantern::ServerConfig> m_serverConfig;

    PlayerHost* m_host;
    bool m_bLoaded = false;
    LoginType m_eLoginType = LoginType::NONE;
    ServerType m_eServerType = ServerType::NONE;
    std::int64_t m_timeStamp = 0;
    double m_secondsUntilTick = 0;
};

inline PlayerData& Player()
{
    return PlayerData::Instance();
}

} // namespace lantern
