// Tickets, selected stages and best results of the dungeons in the list, and the player's arena ratings.
#pragma once

#include "core/BattleTypes.h"
#include "player/PlayerRecord.h"
#include "player/shared/DocumentFields.h"

#include <cstdint>
#include <map>
#include <vector>

namespace lantern {

struct DungeonInfo;

class DungeonProgress
{
public:
    void Init(const DungeonInfo& info);

    BattleType GetDungeonType() const;
    const DungeonInfo& GetInfo() const { return *m_info; }

    static constexpr int GetTicketCap() { return 6; } // tickets refill over time up to here
    static int GetRefillSeconds();
    std::int64_t GetTickets() const { return m_tickets; }
    void SetTickets(std::int64_t tickets); // a decrease also counts as used tickets
    std::int64_t GetUsedTickets() const { return m_usedTickets; }
    void SetUsedTickets(std::int64_t tickets) { m_usedTickets = tickets; }
    std::int64_t GetTicketTime() const { return m_ticketTime; } // server time in seconds of the next refill; 0: none
    void SetTicketTime(std::int64_t time) { m_ticketTime = time; }
    void SpendTickets(std::int64_t count); // also starts the refill timer
    void RefillTicket();                   // adds one when the timer has run out

    int GetFloorIndex() const { return m_floorIndex; } // selected stage, from 0
    void SetFloorIndex(int index);
    int GetValueCount() const { return static_cast<int>(m_values.size()); } // stages
    // Best result of a stage. Arenas have a single value, the rating.
    double GetValue(int stage) const { return m_values.at(stage); }
    void SetValue(int stage, double value) { m_values.at(stage) = value; }
    bool IsStageLocked(int stage) const;

    void VisitFields(DocumentFields& fields);

private:
    const DungeonInfo* m_info = nullptr;
    std::int64_t m_tickets = 0;
    std::int64_t m_usedTickets = 0;
    std::int64_t m_ticketTime = 0;
    int m_floorIndex = 0;
    std::vector<double> m_values;
};

class DungeonDataSet : public PlayerRecord
{
public:
    using PlayerRecord::PlayerRecord;

    void Init();
    void Tick(); // refills tickets; called once a second

    DungeonProgress& GetDungeonRecord(BattleType type) { return m_records.at(type); }
    const DungeonProgress& GetDungeonRecord(BattleType type) const { return m_records.at(type); }
    int GetCurrentFloorIndex(BattleType battle) const { return GetDungeonRecord(battle).GetFloorIndex(); }
    double GetWorldBossBest() const { return GetDungeonRecord(BattleType::WORLDBOSS).GetValue(0); }

    double GetArenaRating() const { return GetDungeonRecord(BattleType::ARENA).GetValue(0); }
    double GetGlobalArenaRating() const { return GetDungeonRecord(BattleType::ARENA_GLOBAL).GetValue(0); }
    void AddArenaRating(int change) { AddRating(BattleType::ARENA, change); } // never below 0
    void AddGlobalArenaRating(int change) { AddRating(BattleType::ARENA_GLOBAL, change); }
    int GetArenaTier() const; // 1 to 20
    int GetGlobalArenaTier() const;

    std::int64_t GetArenaWin() const { return m_arenaWin; }
    void SetArenaWin(std::int64_t count) { m_arenaWin = count; }
    std::int64_t GetArenaLose() const { return m_arenaLose; } // includes abandoned global battles
    void SetArenaLose(std::int64_t count) { m_arenaLose = count; }
    // Whether a battle is running. If the game is closed during one, it counts as a defeat.
    bool IsDoingArena() const { return m_bDoingArena; }
    void SetDoingArena(bool bDoing) { m_bDoingArena = bDoing; }
    bool IsDoingArenaGlobal() const { return m_bDoingArenaGlobal; }
    void SetDoingArenaGlobal(bool bDoing) { m_bDoingArenaGlobal = bDoing; }

    void VisitFields(DocumentFields& document);

private:
    void AddRating(BattleType arena, int change);

    std::map<BattleType, DungeonProgress> m_records;
    std::int64_t m_arenaWin = 0;
    std::int64_t m_arenaLose = 0;
    bool m_bDoingArena = false;
    bool m_bDoingArenaGlobal = false;
};

} // namespace lantern
