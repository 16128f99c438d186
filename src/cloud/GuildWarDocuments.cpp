/*
 * Keeps a guild's daily war inside the guild's document, under the server's date. A visit loads
 * the guild, finds an opponent if today has none, then ends an attack that was left open. Attacks
 * travel as a GuildWarAttack: MakeAttack takes it from the target's local state, and
 * BuildAttackChange applies it to the document as it stands at that moment. Each change holds only
 * the fields it touches, and an empty one means there is nothing to write.
 */
#include "cloud/GuildWarDocuments.h"

#include "cloud/CloudStoreService.h"
#include "cloud/GuildWarMatchmaking.h"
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
constexpr std::size_t GuildLimit = 10;
constexpr std::int64_t AbandonedAfter = 180; // seconds

std::string GetToday()
{
    // Once the server's date changes, yesterday's entry is no longer found under this key, so the
    // war reads as having no opponent yet.
    return std::to_string(GameUtil::GetServerDateKey());
}

template <class Record>
void ReadRecords(const Document& map, std::vector<Record>& records)
{
    for (const auto& [key, value] : map) {
        const Document* entry = value.As<Document>();
        if (!entry)
            continue;
        // A record that fails to load is logged and left out; it is added only after all its
        // fields are read, so no half-filled one gets in.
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

// Adds what attacks have changed about a defender.
void AddDefender(Document& change, const GuildWarMember& defender)
{
    change.Map(GuildField::War)
        .Map(GetToday())
        .Map(GuildWarField::Defenders)
        .Set(std::to_string(defender.GetNodeIndex()),
             Document{{GuildWarField::Hp, defender.GetHp()},
                      {GuildWarField::Attacks, defender.GetDoingBattle()},
                      {GuildWarField::AttackTime, defender.GetDoingBattleTime()}});
}

} // namespace

// --- today's war ---

void ReadGuildWar(const Document& guild, GuildWarOpponent& opponent)
{
    opponent.Clear();
    const Document& war = guild.GetMap(GuildField::War);
    const Document& today = war.GetMap(GetToday());
    opponent.SetGuildName(today.Get<std::string>(GuildWarField::Opponent, ""));
    opponent.SetMarkIndex(static_cast<int>(today.Get<std::int64_t>(GuildWarField::MarkIndex, 0)));
    ReadRecords(today.GetMap(GuildWarField::Defenders), opponent.GetMembers());
    // The date is stamped on at reading. BuildAttackChange compares it with the attack's day, so
    // an attack begun before midnight and ended after it changes nothing in the new day's war.
    for (GuildWarMember& member : opponent.GetMembers())
        member.SetDay(GameUtil::GetServerDateKey());
    ReadRecords(today.GetMap(GuildWarField::BattleLog), opponent.GetBattleLog());
    std::ranges::sort(opponent.GetBattleLog(), std::greater(), &GuildWarBattleLogEntry::GetTime);
    // Bonuses lie beside the days under a key for the week, so they outlast the daily change of
    // opponent. Clamping comes before the cast, so a huge stored number can't overflow the int.
    const Document& bonus = war.GetMap(GetWarBonusKey(GameUtil::GetWeekKey(0)));
    for (std::size_t day = 0; day < Weekdays.size(); ++day)
        opponent.GetBonus()[day] = static_cast<int>(
            std::clamp<std::int64_t>(bonus.Get<std::int64_t>(Weekdays[day], 0), 0, GuildWarOpponent::MaxBonus));
}

GuildWarAttack MakeAttack(PlayerData& player, const GuildWarMember& target)
{
    GuildWarBattleLogEntry entry;
    if (const GuildMember* member = player.GuildWar().GetMyGuildMember())
        static_cast<PublicProfile&>(entry) = *member;
    entry.SetWin(target.GetWin());
    entry.SetTime(GameUtil::GetServerTimeSeconds());
    entry.SetNodeIndex(target.GetNodeIndex());
    // The target's battle time tells start from end: above 0 the attack begins, at 0 it ends. The
    // caller must therefore have updated the target before this call.
    return {.day = target.GetDay(),
            .nodeIndex = target.GetNodeIndex(),
            .bBegins = target.GetDoingBattleTime() > 0,
            .bWon = target.GetHp() <= 0,
            .attacker = player.GetUserServerKey(),
            .log = WriteRecord(entry)};
}

Document BuildAttackChange(const GuildWarAttack& attack, const Document& guild)
{
    GuildWarOpponent war;
    ReadGuildWar(guild, war);
    const auto defender = std::ranges::find(war.GetMembers(), attack.nodeIndex, &GuildWarMember::GetNodeIndex);
    if (defender == war.GetMembers().end() || defender->GetDay() != attack.day)
        return {}; // that war is over
    // Counts up or down from the document's current number, because several members may fight the
    // same defender. An end can arrive after ReleaseAbandonedAsync has already taken the attack
    // off; 0 - 1 then stays at 0.
    defender->SetDoingBattle(std::max(0, defender->GetDoingBattle() + (attack.bBegins ? 1 : -1)));
    // The time is that of the latest start. If one of two attackers ends, the count drops to 1 and
    // the time stays; when the last one ends, it goes back to 0.
    if (attack.bBegins || defender->GetDoingBattle() == 0)
        defender->SetDoingBattleTime(attack.bBegins ? GameUtil::GetServerTimeSeconds() : 0);
    if (attack.bWon)
        defender->SetHp(0);
    war.UpdateTodayBonus();

    Document change;
    AddDefender(change, *defender);
    change.Map(GuildField::War).Map(GetToday()).Map(GuildWarField::BattleLog).Set(attack.attacker, attack.log);
    // Writes today's bonus alone, so the week's other days stay as they are.
    const int weekday = GameUtil::GetServerDayOfWeek();
    change.Map(GuildField::War)
        .Map(GetWarBonusKey(GameUtil::GetWeekKey(0)))
        .Set(Weekdays[weekday], war.GetBonus()[weekday]);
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

// The first member of the day finds the opponent for all members.
Task<> GuildWarDocuments::FindOpponentAsync()
{
    GuildWarService& war = m_cloud.Player().GuildWar();
    // Taken once, so that the rating's week, the query and the day's key agree even if midnight
    // passes during the search.
    const UtcTime now = Clock::Get().GetUtcNow();
    const std::int64_t rating = GuildWarMatchmaking::GetRatingWeek(now) == 1 ? war.GetGuild().GetRatingLastWeek()
                                                                             : war.GetGuild().GetRatingThisWeek();
    const std::string name = war.GetGuild().GetGuildName();
    const std::string guilds = m_cloud.Guild().GetDocument(name).collection;
    std::vector<DocumentSnapshot> found;
    for (int step = 0;
         step <= GuildWarMatchmaking::MaxRatingSteps && found.size() < GuildWarMatchmaking::EnoughCandidates; ++step) {
        const std::int64_t gap = GuildWarMatchmaking::RatingStep * std::max(step, 1);
        const auto query = GuildWarMatchmaking::MakeQuery(guilds, rating, gap, now).Limit(GuildLimit).Select({"-"});
        // Replaces the earlier result instead of adding to it, since a wider range contains the
        // narrower one.
        found = co_await m_cloud.Requests().Run(NetworkOpKind::GetGuildWarDBData, m_cloud.Store().Query(query));
    }

    // A candidate's rating may have changed since the search.
    while (!found.empty() && war.GetOpponent().GetGuildName().empty()) {
        const auto pick = found.begin() + Random::Get().NextInt(0, static_cast<int>(found.size()));
        const DocumentReference enemy = m_cloud.Guild().GetDocument(pick->id);
        found.erase(pick);
        if (enemy.id == name)
            continue;
        co_await m_cloud.Guild().ChangeWarAsync([=](DocumentReader& documents, const Document& guild) {
            const std::string today = std::to_string(GameUtil::GetServerDateKey(now));
            const Document day = BuildWarDay(documents.Get(enemy, {GuildField::Data, GuildField::Members}).data, now);
            // Another member may have stored an opponent meanwhile, and that one is kept. The
            // reload below then brings in its name and ends the loop; if the candidate had no
            // defenders, the name stays empty and the next one is tried.
            return guild.GetMap(GuildField::War).Has(today) || day.IsEmpty()
                       ? Document()
                       : Document{{GuildField::War, Document{{today, day}}}};
        });
        if (!co_await m_cloud.Guild().LoadAsync())
            co_return;
    }
}

// A player who quit the game during an attack still counts as fighting there. Each visit ends one such attack.
Task<> GuildWarDocuments::ReleaseAbandonedAsync()
{
    const auto isAbandoned = [](const GuildWarMember& member) { // the clock may have been ahead when it began
        return member.GetDoingBattle() > 0 &&
               std::abs(GameUtil::GetServerTimeSeconds() - member.GetDoingBattleTime()) > AbandonedAfter;
    };
    if (std::ranges::none_of(m_cloud.Player().GuildWar().GetOpponent().GetMembers(), isAbandoned))
        co_return;
    // The check above used the loaded copy; this one repeats it on the current document, where the
    // attack may have ended by now.
    co_await m_cloud.Guild().ChangeWarAsync([isAbandoned](DocumentReader&, const Document& now) {
        GuildWarOpponent war;
        ReadGuildWar(now, war);
        Document change;
        const auto defender = std::ranges::find_if(war.GetMembers(), isAbandoned);
        if (defender != war.GetMembers().end()) {
            defender->SetDoingBattle(defender->GetDoingBattle() - 1);
            // With time 0 the remaining attacks count as abandoned too, unless a new one begins. A
            // count of 3 thus becomes 2 now and 1 at the next visit.
            defender->SetDoingBattleTime(0);
            AddDefender(change, *defender);
        }
        return change;
    });
    co_await m_cloud.Guild().LoadAsync();
}

} // namespace lantern
