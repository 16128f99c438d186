#include "features/guild/GuildWarOpponent.h"

#include "core/constants/Social.h"
#include "core/GameDate.h"
#include "player/shared/StableSort.h"

#include <algorithm>
#include <numeric>

namespace lantern {

namespace {

// The positions of the map, line by line, with the points for a victory there.
struct Line
{
    int first;
    int count;
    std::int64_t points;
};
constexpr std::array<Line, GuildWarOpponent::LineCount> Lines = {{{0, 2, 1000}, {2, 2, 950}, {4, 3, 900}, {7, 3, 850}}};

} // namespace

std::string GetWarBonusKey(int week)
{
    return std::to_string(week) + "_Bouns";
}

// --- members and log ---

void GuildWarMember::VisitFields(DocumentFields& fields)
{
    PublicProfile::VisitFields(fields);
    fields.Optional("StageBest", m_stageBest);
    fields.Required("Rating", m_rating);
    fields.Required(GuildWarField::Hp, m_hp);
    fields.Required(GuildWarField::Attacks, m_doingBattle);
    fields.Optional(GuildWarField::AttackTime, m_doingBattleTime);
    fields.Required("NodeIndex", m_nodeIndex);
}

void GuildWarBattleLogEntry::VisitFields(DocumentFields& fields)
{
    PublicProfile::VisitFields(fields);
    fields.Required("Win", m_bWin);
    fields.Required("Time", m_time);
    fields.Required("NodeIndex", m_nodeIndex);
}

// --- the other guild ---

void GuildWarOpponent::Clear()
{
    m_guildName.clear();
    m_markIndex = 0;
    m_members.clear();
    m_battleLog.clear();
    m_bonus.fill(0);
}

const GuildWarMember* GuildWarOpponent::GetMemberAt(int position) const
{
    const auto found = std::ranges::find(m_members, position, &GuildWarMember::GetNodeIndex);
    return found != m_members.end() ? &*found : nullptr;
}

std::int64_t GuildWarOpponent::GetPositionPoints(int position)
{
    const auto line = std::ranges::find_if(
        Lines, [position](const Line& line) { return position >= line.first && position < line.first + line.count; });
    return line != Lines.end() ? line->points : Lines.back().points;
}

bool GuildWarOpponent::IsLineCleared(int line) const
{
    if (line < 0 || line >= LineCount)
        return false;
    const auto [first, count, points] = Lines[line];
    for (int position = first; position < first + count; ++position)
        if (const GuildWarMember* member = GetMemberAt(position); !member || member->GetHp() > 0)
            return false;
    return true;
}

void GuildWarOpponent::SetDefenders(std::vector<GuildWarMember> members)
{
    StableSort(members, [](const GuildWarMember& one, const GuildWarMember& other) {
        return one.GetLevel() > other.GetLevel();
    });
    if (!members.empty())
        members.resize(GameConstants::GuildWarSlotCount, GuildWarMember(members.back()));
    for (int position = 0; auto& member : members)
        member.SetNodeIndex(position++);
    m_members = std::move(members);
}

void GuildWarOpponent::UpdateTodayBonus()
{
    int cleared = 0;
    for (int line = 0; line < LineCount; ++line)
        cleared += IsLineCleared(line);
    m_bonus.at(GameUtil::GetServerDayOfWeek()) = cleared * BonusPerLine;
}

int GuildWarOpponent::GetBonusTotal() const
{
    return std::accumulate(m_bonus.begin(), m_bonus.end(), 0);
}

} // namespace lantern
