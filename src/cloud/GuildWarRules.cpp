#include "cloud/GuildWarRules.h"

#include "cloud/GuildFields.h"
#include "cloud/GuildWarMatchmaking.h"
#include "core/constants/Social.h"
#include "core/GameDate.h"
#include "engine/documents/DocumentJson.h"
#include "features/guild/GuildInfo.h"
#include "features/guild/GuildWarOpponent.h"
#include "features/social/NameRules.h"
#include "player/PlayerFields.h"

#include <array>
#include <charconv>
#include <fmt/format.h>

namespace lantern {

namespace {

constexpr std::size_t WarDayBytes =
    30'000; // with the logs of all members; three such days fit into the guild's document
constexpr std::size_t LogEntryBytes = 1'000; // four times the longest
constexpr FieldSchema WarEntry[] = {{PlayerField::UserId, FieldKind::Text, 24},
                                    {"NickName", FieldKind::Text, 72},
                                    {"Win", FieldKind::Boolean},
                                    {"NodeIndex", FieldKind::Integer, GameConstants::GuildWarSlotCount - 1},
                                    {GuildWarField::Attacks, FieldKind::Integer, 1000},
                                    {"*", FieldKind::Integer}};
constexpr FieldSchema WarEntries[] = {{"*", FieldKind::Map, 20, WarEntry}};
constexpr FieldSchema WarSchema[] = {
    {GuildWarField::Opponent, FieldKind::Text, 72},
    {GuildWarField::MarkIndex, FieldKind::Integer, GameConstants::GuildMarkCount},
    {GuildWarField::Defenders, FieldKind::Map, GameConstants::GuildWarSlotCount, WarEntries},
    {GuildWarField::BattleLog, FieldKind::Map, 1000, WarEntries}};
constexpr auto BonusSchema = [] {
    std::array<FieldSchema, GuildWarOpponent::Weekdays.size()> schema;
    for (std::size_t day = 0; day < schema.size(); ++day)
        schema[day] = {GuildWarOpponent::Weekdays[day], FieldKind::Integer, GuildWarOpponent::MaxBonus};
    return schema;
}();

// The opponent in a day's war, without the course of the war.
Document GetOpponent(const Document& day)
{
    Document opponent = day;
    opponent.Erase(GuildWarField::BattleLog);
    for (const auto& [node, entry] : day.GetMap(GuildWarField::Defenders))
        for (const char* field : GuildWarField::ChangedByAttacks)
            opponent.Map(GuildWarField::Defenders).Map(node).Erase(field);
    return opponent;
}

// The first member of the day chooses the opponent, which can't change afterwards.
Refusal CheckOpponent(const GuildChange& guild, const Difference& day, UtcTime time)
{
    if (day.before)
        return GetOpponent(AsMap(day.after)) == GetOpponent(AsMap(day.before))
                   ? Refusal()
                   : fmt::format("\"GuildWar1.{}\" must stay the war against the same guild", day.name);
    const DocumentReference own{std::string(guild.collection), std::string(guild.name)};
    const DocumentReference enemy{own.collection, AsMap(day.after).Get<std::string>(GuildWarField::Opponent, "")};
    const DocumentSnapshot found = guild.context.documents.Get(enemy, {GuildField::Data, GuildField::Members});
    return found.exists && IsValidWarOpponent(guild.context.documents, own, enemy, time) &&
                   GetOpponent(AsMap(day.after)) == GetOpponent(BuildWarDay(found.data, time))
               ? Refusal()
               : fmt::format("\"GuildWar1.{}\" must be what BuildWarDay makes of another guild with a rating near this "
                             "one's",
                             day.name);
}

// Otherwise a single player could fill the documents of many guilds.
Refusal CheckBattleLog(const GuildChange& guild, const Difference& day)
{
    constexpr const char* Log = GuildWarField::BattleLog;
    for (const Difference& entry : Compare(AsMap(day.before).GetMap(Log), AsMap(day.after).GetMap(Log)))
        if (!IsOwnEntry(guild.context, entry.name) || !GetMembers(guild.after).Has(entry.name) ||
            CountBytes(AsMap(entry.after)) > LogEntryBytes)
            return fmt::format("\"{}\" can change only under the member's own key, and have {} bytes there at most",
                               Log, LogEntryBytes);
    return {};
}

} // namespace

Refusal CheckWar(const GuildChange& guild, const Difference& day)
{
    if (!day.after)
        return guild.RequireRole(GuildRole::Master, day.name);
    int date = 0;
    const auto end = std::from_chars(day.name.data(), day.name.data() + day.name.size(), date).ptr;
    const auto suffix = day.name.substr(end - day.name.data());
    const UtcTime first = guild.context.now - GuildChange::MaxWriteDelay;
    const UtcTime last = guild.context.now + GuildChange::ClockTolerance;
    const bool bCurrent = suffix.empty()
                              ? date == GameUtil::GetServerDateKey(first) || date == GameUtil::GetServerDateKey(last)
                              : day.name == GetWarBonusKey(date) && guild.IsThisWeek(GetRatingKey(date));
    const bool bPadded = day.name.starts_with('0'); // the same day could be stored under several names
    if (!bCurrent || bPadded || !day.after->As<Document>() || CountBytes(AsMap(day.after)) > WarDayBytes)
        return fmt::format("\"GuildWar1.{}\" must be a map for today, or for this week's bonus, of {} bytes at most",
                           ShortenName(day.name), WarDayBytes);
    if (const Refusal refusal =
            CheckSchema(AsMap(day.after), suffix.empty() ? std::span<const FieldSchema>(WarSchema)
                                                         : std::span<const FieldSchema>(BonusSchema)))
        return refusal;
    if (const Refusal refusal = guild.RequireRole(GuildRole::Member, day.name))
        return refusal;
    if (const Refusal refusal = CheckBattleLog(guild, day))
        return refusal;
    return suffix.empty() ? CheckOpponent(guild, day, date == GameUtil::GetServerDateKey(last) ? last : first)
                          : Refusal();
}

Refusal CheckRating(const GuildChange& guild, const Difference& rating)
{
    if (!rating.after)
        return guild.RequireRole(GuildRole::Master, rating.name);
    int week = 0;
    std::from_chars(rating.name.data() + rating.name.find('_') + 1, rating.name.data() + rating.name.size(), week);
    if (!guild.IsThisWeek(rating.name) ||
        *rating.after != Value(Document{{GuildField::Rating, SumGuildRating(guild.after, week)}}))
        return fmt::format("\"{}\" must be of this week, and hold the sum of its members, {}", ShortenName(rating.name),
                           SumGuildRating(guild.after, week));
    return guild.RequireRole(GuildRole::Applicant, rating.name);
}

} // namespace lantern
