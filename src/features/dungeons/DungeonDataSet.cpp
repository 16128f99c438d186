/*
 * Keeps the player's tickets, floor and stage values for each dungeon, along with the arena
 * counters. Init builds a record for each dungeon and must run before loading, since it decides
 * how many stage values are visited. Tick refills tickets by server time. Changes to the tickets
 * go through SetTickets, which keeps the used count and the refill timer in step.
 */
#include "features/dungeons/DungeonDataSet.h"

#include "core/constants/Dungeons.h"
#include "core/DungeonTable.h"
#include "core/GameDate.h"
#include "core/GameNumber.h"
#include "core/LogUtil.h"
#include "player/PlayerFields.h"
#include "tables/TableManager.h"

#include <algorithm>

namespace lantern {

namespace {

// A dungeon without stages still gets one value, so that index 0 exists for a single score.
int CountStages(const DungeonInfo& dungeon)
{
    if (!dungeon.HasStages())
        return 1;
    return dungeon.rewardRule == DungeonRewardRule::Relic ? static_cast<int>(Tables().GetRelicDungeonRows().size())
                                                          : Tables().GetDungeonStageCount(dungeon.type);
}

} // namespace

// --- one dungeon ---

void DungeonProgress::Init(const DungeonInfo& info)
{
    m_info = &info;
    m_tickets = GetTicketCap();
    m_usedTickets = 0;
    m_ticketTime = 0;
    m_floorIndex = 0;
    m_values.assign(CountStages(info), 0);
}

BattleType DungeonProgress::GetDungeonType() const
{
    return m_info->type;
}

int DungeonProgress::GetRefillSeconds()
{
    return GameConstants::TicketRechargeSeconds;
}

void DungeonProgress::SetTickets(std::int64_t tickets)
{
    if (tickets < 0)
        LogUtil::Log("nTicket < 0");
    // Only a decrease counts as use: going from 5 to 3 adds 2, going from 3 to 5 adds nothing.
    // This needs the old number, so it comes before the assignment.
    m_usedTickets += std::max<std::int64_t>(m_tickets - tickets, 0);
    m_tickets = tickets;
    // A time of 0 means that no refill is running.
    if (tickets >= GetTicketCap())
        m_ticketTime = 0;
}

void DungeonProgress::SpendTickets(std::int64_t count)
{
    const std::int64_t left = m_tickets - count;
    // The timer starts only when the number drops from the cap to below it. Further spending
    // leaves a running timer alone, so it doesn't delay the next ticket.
    if (m_tickets >= GetTicketCap() && left < GetTicketCap() && m_ticketTime < 1)
        m_ticketTime = GameUtil::GetServerTimeSeconds() + GetRefillSeconds();
    SetTickets(left);
}

void DungeonProgress::RefillTicket()
{
    const std::int64_t now = GameUtil::GetServerTimeSeconds();
    m_ticketTime = std::min(m_ticketTime, now + GetRefillSeconds()); // the clock may have been ahead for a while
    if (m_ticketTime < 1 || m_ticketTime >= now)
        return;
    // Counting on from the old time and not from now keeps refills that were missed. With an
    // interval of 600 seconds and a time 1500 seconds ago, three calls add one ticket each, unless
    // the cap is reached earlier.
    m_ticketTime += GetRefillSeconds();
    // Comes after the new time is set, because reaching the cap has to clear the timer again.
    SetTickets(m_tickets + 1);
}

void DungeonProgress::SetFloorIndex(int index)
{
    m_floorIndex = std::clamp(index, 0, std::max(GetValueCount() - 1, 0));
}

// The first stage is open to everyone, and each later one needs the clear score in the stage
// before it: stage 3 looks at m_values[2]. With a clear score of 0, only the first stage is open.
// The test against the value count keeps the index in range.
bool DungeonProgress::IsStageLocked(int stage) const
{
    if (stage < 1)
        return false;
    return m_info->clearScore == 0 || stage > GetValueCount() || m_values[stage - 1] < m_info->clearScore;
}

void DungeonProgress::VisitFields(DocumentFields& fields)
{
    // The setter can change the used count and the timer, so the ticket number is read before
    // those two fields.
    fields.Required("Ticket", m_tickets, [this](std::int64_t tickets) { SetTickets(tickets); });
    fields.Optional("Ticket_Used", m_usedTickets);
    fields.Required("TicketTime", m_ticketTime);
    fields.Required("FloorIndex", m_floorIndex, [this](int index) { SetFloorIndex(index); });
    for (int stage = 0; stage < GetValueCount(); ++stage)
        fields.Optional("VN" + std::to_string(stage), m_values[stage]);
    // Without a timer, RefillTicket would never add a ticket to a loaded record below the cap.
    if (fields.IsLoading() && m_tickets < GetTicketCap() && m_ticketTime < 1)
        m_ticketTime = GameUtil::GetServerTimeSeconds() + GetRefillSeconds();
}

// --- all of them ---

void DungeonDataSet::Init()
{
    for (const DungeonInfo& info : GetDungeonInfos())
        m_records[info.type].Init(info);
    m_arenaWin = 0;
    m_arenaLose = 0;
    m_bDoingArena = false;
    m_bDoingArenaGlobal = false;
}

void DungeonDataSet::Tick()
{
    // A record gains at most one ticket per call, so several missed refills are spread over as
    // many ticks.
    for (auto& [type, record] : m_records)
        record.RefillTicket();
}

void DungeonDataSet::AddRating(BattleType arena, int change)
{
    DungeonProgress& record = GetDungeonRecord(arena);
    // The rating is the record's value 0 and can't fall below 0: a loss of 15 at a rating of 10
    // leaves 0.
    record.SetValue(0, std::max(0.0, record.GetValue(0) + change));
}

int DungeonDataSet::GetArenaTier() const
{
    return GameUtil::GetTierIndex(GetArenaRating());
}

int DungeonDataSet::GetGlobalArenaTier() const
{
    return GameUtil::GetTierIndex(GetGlobalArenaRating());
}

void DungeonDataSet::VisitFields(DocumentFields& document)
{
    document.Map("DungeonData", [this](DocumentFields& fields) {
        fields.Required("ArenaWin", m_arenaWin);
        fields.Required("ArenaLose", m_arenaLose);
        fields.Required("DoingArena", m_bDoingArena);
        fields.Optional("DoingArenaGlobal", m_bDoingArenaGlobal);
    });
    document.Map(PlayerField::Dungeons, [this](DocumentFields& fields) {
        // Each record is stored under the name of its enum member, so renaming a member would
        // separate it from the saved data.
        for (auto& [type, record] : m_records)
            fields.Map(EnumName(type), [&record](DocumentFields& dungeon) { record.VisitFields(dungeon); });
    });
}

} // namespace lantern
