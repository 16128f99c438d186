// The state of the one player who is signed in: every record, at one address for the whole run.
//
//     Player().Profile().AddGoods(GoodsType::CRYSTAL, 100);
//
// A record reaches the others the same way. Include the headers of the records that you use. All of them are listed in
// PlayerRecords.h.
#pragma once

#include "core/AppTypes.h"
#include "player/PlayerRecords.h"
#include "player/UserParts.h"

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
class ServerRow;

class PlayerData
{
public:
    static PlayerData& Instance();

    PlayerData();
    ~PlayerData();
    PlayerData(const PlayerData&) = delete;
    PlayerData& operator=(const PlayerData&) = delete;

    // Profile(), Characters(), Pets() ...: the names stand in PlayerRecords.h.
#define LANTERN_RECORD(Name, Type, ...)                                                                                \
    lantern::Type& Name() const { return *m_##Name; }
    LANTERN_PLAYER_RECORDS(LANTERN_RECORD)
#undef LANTERN_RECORD
    lantern::ServerConfig& ServerConfig() const { return *m_serverConfig; } // the operators', not the player's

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
    // Start of the offline time that hasn't been paid yet, in server seconds; 0 for none. Saves keep it until the
    // reward is claimed, so that the reward isn't lost when the game ends before.
    std::int64_t GetTimeStamp() const { return m_timeStamp; }
    void ClearOfflineTime() { m_timeStamp = 0; } // the next absence counts from the last save

private:
    void VisitPart(UserPart part, DocumentFields& document);
    void VisitBase(DocumentFields& document);

#define LANTERN_RECORD(Name, Type, ...) std::unique_ptr<lantern::Type> m_##Name;
    LANTERN_PLAYER_RECORDS(LANTERN_RECORD)
#undef LANTERN_RECORD
    std::unique_ptr<lantern::ServerConfig> m_serverConfig;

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
