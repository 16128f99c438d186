#include "cloud/GuildWarDocuments.h"

#include "cloud/CloudStoreService.h"
#include "core/GameDate.h"
#include "core/LogUtil.h"
#include "core/Random.h"
#include "features/guild/GuildWarService.h"
#include "player/PlayerData.h"
#include "player/shared/DocumentFields.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace lantern {

namespace {

constexpr auto& Weekdays = GuildWarOpponent::Weekdays;
constexpr int FullHp = 100;
constexpr int RatingGap = 10000;
constexpr int Widenings = 30;
constexpr std::size_t EnoughGuilds = 6;
constexpr std::size_t GuildLimit = 10;
constexpr std::int64_t AbandonedAfter = 180; // seconds

std::string GetToday()
{
    return std::to_string(GameUtil::GetServerDateKey());
}

std::string GetBonusKey(int weeksAgo)
{
    return std::to_string(GameUtil::GetWeekKey(weeksAgo)) + "_Bouns";
}

// Early in the week nobody has a rating yet: until Wednesday the last week's counts.
int GetRatingWeek()
{
    const int day = GameUtil::GetServerDayOfWeek();
    return day >= 1 && day <= 3 ? 1 : 0;
}

std::int64_t GetRating(const GuildMember& member)
{
    return GetRatingWeek() == 1 ? member.GetRatingLastWeek() : member.GetRatingThisWeek();
}

std::int64_t GetRating(const GuildInfo& guild)
{
    return GetRatingWeek() == 1 ? guild.GetRatingLastWeek() : guild.GetRatingThisWeek();
}

std::vector<GuildWarMember> MakeDefenders(const GuildInfo& guild)
{
    std::vector<GuildWarMember> defenders;
    for (const GuildMember& member : guild.GetMembers()) {
        if (!member.IsJoined())
            continue;
        GuildWarMember& defender = defenders.emplace_back();
        static_cast<PublicProfile&>(defender) = member;
        defender.SetRating(GetRating(member));
        defender.SetHp(FullHp);
    }
    return defenders;
}

template <class Record>
void ReadRecords(const Document& map, std::vector<Record>& records)
{
    for (const auto& [key, value] : map) {
        const Document* entry = value.As<Document>();
        if (!entry)
            continue;
        try {
            Record record;
            DocumentFields fields = DocumentFields::Loader(*entry);
            record.VisitFields(fields);
            records.push_back(std::move(record));
        } catch (const DocumentError& error) {
            LogUtil::Log("{}: {}", key, error.what());
        }
    }
}

Document WriteRecord(auto record)
{
    Document entry;
    DocumentFields fields = DocumentFields::Writer(entry);
    record.VisitFields(fields);
    return entry;
}

} // namespace

// --- today's war ---

void ReadGuildWar(const Document& guild, GuildWarOpponent& opponent)
{
    opponent.Clear();
    const Document& war = guild.GetMap("GuildWar1");
    const Document& today = war.GetMap(GetToday());
    opponent.SetGuildName(today.Get<std::string>("EnemyGuildName", ""));
    opponent.SetMarkIndex(static_cast<int>(today.Get<std::int64_t>("MarkIndex", 0)));
    ReadRecords(today.GetMap("GuildWarMember"), opponent.GetMembers());
    for (GuildWarMember& member : opponent.GetMembers())
        member.SetDay(GameUtil::GetServerDateKey());
    ReadRecords(today.GetMap("GuildWarBattleLog"), opponent.GetBattleLog());
    std::ranges::sort(opponent.GetBattleLog(), std::greater(), &GuildWarBattleLogEntry::GetTime);
    const Document& bonus = war.GetMap(GetBonusKey(0));
    for (std::size_t day = 0; day < Weekdays.size(); ++day)
        opponent.GetBonus()[day] = static_cast<int>(
            std::clamp<std::int64_t>(bonus.Get<std::int64_t>(Weekdays[day], 0), 0, GuildWarOpponent::HighestBonus));
}

GuildWarAttack MakeAttack(PlayerData& player, const GuildWarMember& target)
{
    GuildWarBattleLogEntry entry;
    if (const GuildMember* member = player.GuildWar().GetMyGuildMember())
        static_cast<PublicProfile&>(entry) = *member;
    entry.SetWin(target.GetWin());
    entry.SetTime(GameUtil::GetServerTimeSeconds());
    entry.SetNodeIndex(target.GetNodeIndex());
    return {.day = target.GetDay(),
            .place = target.GetNodeIndex(),
            .bBegins = target.GetDoingBattleTime() > 0,
            .bWon = target.GetHp() <= 0,
            .attacker = player.GetUserServerKey(),
            .log = WriteRecord(entry)};
}

Document BuildAttack(const GuildWarAttack& attack, const Document& guild)
{
    GuildWarOpponent war;
    ReadGuildWar(guild, war);
    const auto place = std::ranges::find(war.GetMembers(), attack.place, &GuildWarMember::GetNodeIndex);
    if (place == war.GetMembers().end() || place->GetDay() != attack.day)
        return {}; // that war is over
    place->SetDoingBattle(std::max(0, place->GetDoingBattle() + (attack.bBegins ? 1 : -1)));
    if (attack.bBegins || place->GetDoingBattle() == 0)
        place->SetDoingBattleTime(attack.bBegins ? GameUtil::GetServerTimeSeconds() : 0);
    if (attack.bWon)
        place->SetHp(0);
    war.UpdateTodayBonus();

    Document change;
    Document& today = change.Map("GuildWar1").Map(GetToday());
    today.Map("GuildWarMember")
        .Set(std::to_string(attack.place), Document{{"Hp", place->GetHp()},
                                                    {"DoingBattle", place->GetDoingBattle()},
                                                    {"DoingBattleTime", place->GetDoingBattleTime()}});
    today.Map("GuildWarBattleLog").Set(attack.attacker, attack.log);
    const int weekday = GameUtil::GetServerDayOfWeek();
    change.Map("GuildWar1").Map(GetBonusKey(0)).Set(Weekdays[weekday], war.GetBonus()[weekday]);
    return change;
}

// --- the war's map ---

Task<bool> GuildWarDocuments::VisitAsync()
{
    const bool bMember = co_await m_cloud.Guild().LoadAsync();
    if (!bMember)
        co_return false;
    if (m_cloud.Player().GuildWar().GetOpponent().GetGuildName().empty())
        co_await FindOpponentAsync();
    co_await ReleaseAbandonedAsync();
    co_return true;
}

// All members fight the guild that the first of them found.
Task<> GuildWarDocuments::FindOpponentAsync()
{
    const GuildInfo& guild = m_cloud.Player().GuildWar().GetGuild();
    const std::string path = GetRatingKey(GameUtil::GetWeekKey(GetRatingWeek())) + ".Rating";
    const std::int64_t rating = GetRating(guild);
    std::vector<DocumentSnapshot> found;
    for (int step = 0; step <= Widenings && found.size() < EnoughGuilds; ++step) {
        const std::int64_t gap = std::int64_t(RatingGap) * std::max(step, 1);
        const auto query = DocumentQuery(m_cloud.Guild().GetDocument("").collection, path)
                               .Above(rating - gap)
                               .Below(rating + gap)
                               .Limit(GuildLimit);
        found = co_await m_cloud.Run(NetworkOpKind::GetGuildWarDBData, m_cloud.Store().Query(query));
    }

    while (!found.empty()) {
        const auto pick = found.begin() + Random::Get().NextInt(0, static_cast<int>(found.size()));
        GuildInfo enemy;
        enemy.Load(pick->data);
        found.erase(pick);
        if (enemy.GetGuildName().empty() || enemy.GetGuildName() == guild.GetGuildName() ||
            enemy.CountJoinedMembers() == 0)
            continue;
        GuildWarOpponent opponent;
        opponent.SetDefenders(MakeDefenders(enemy));
        Document day{{"EnemyGuildName", enemy.GetGuildName()}, {"MarkIndex", enemy.GetMarkIndex()}};
        for (const GuildWarMember& defender : opponent.GetMembers())
            day.Map("GuildWarMember").Set(std::to_string(defender.GetNodeIndex()), WriteRecord(defender));
        co_await m_cloud.Guild().WriteAsync(
            NetworkOpKind::SetGuildWarInfo, {{"GuildWar1", Document{{GetToday(), std::move(day)}}}},
            [today = GetToday()](const Document& now) { return !now.GetMap("GuildWar1").Has(today); });
        co_await m_cloud.Guild().LoadAsync();
        co_return;
    }
}

// Whoever closed the game while he attacked still seems to fight there. Each visit ends one such attack.
Task<> GuildWarDocuments::ReleaseAbandonedAsync()
{
    const auto isAbandoned = [](const GuildWarMember& member) { // the clock may have been ahead when it began
        return member.GetDoingBattle() > 0 &&
               std::abs(GameUtil::GetServerTimeSeconds() - member.GetDoingBattleTime()) > AbandonedAfter;
    };
    if (std::ranges::none_of(m_cloud.Player().GuildWar().GetOpponent().GetMembers(), isAbandoned))
        co_return;
    co_await m_cloud.Guild().ChangeWarAsync([isAbandoned](const Document& now) {
        GuildWarOpponent war;
        ReadGuildWar(now, war);
        Document change;
        const auto place = std::ranges::find_if(war.GetMembers(), isAbandoned);
        if (place != war.GetMembers().end())
            change.Map("GuildWar1")
                .Map(GetToday())
                .Map("GuildWarMember")
                .Set(std::to_string(place->GetNodeIndex()),
                     Document{{"DoingBattle", place->GetDoingBattle() - 1}, {"DoingBattleTime", 0}});
        return change;
    });
    co_await m_cloud.Guild().LoadAsync();
}

} // namespace lantern
