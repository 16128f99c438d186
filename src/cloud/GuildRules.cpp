#include "cloud/GuildRules.h"

#include "cloud/ChatRules.h"
#include "cloud/Collections.h"
#include "cloud/DocumentSchema.h"
#include "cloud/GuildChange.h"
#include "cloud/GuildFields.h"
#include "cloud/GuildWarRules.h"
#include "cloud/NameClaims.h"
#include "cloud/PlayerRules.h"
#include "core/constants/Social.h"
#include "core/FeatureTypes.h"
#include "core/GameDate.h"
#include "engine/documents/DocumentJson.h"
#include "features/guild/GuildInfo.h"
#include "features/social/NameRules.h"
#include "player/PlayerFields.h"

#include <algorithm>
#include <fmt/format.h>
#include <limits>

namespace lantern {

namespace {

using Changes = std::span<const DocumentChange>;
using namespace std::chrono_literals;

constexpr std::size_t MaxId = std::numeric_limits<int>::max();
constexpr FieldSchema MemberSchema[] = {
    {PlayerField::UserId, FieldKind::Text, 24},
    {"ServerType", FieldKind::Integer, MaxId},
    {"ProfileID", FieldKind::Integer, MaxId},
    {"CostumeID", FieldKind::Integer, MaxId},
    {"NickName", FieldKind::Text, 36},
    {"Level", FieldKind::Integer},
    {"StageBest", FieldKind::Integer},
    {"AttendDate", FieldKind::Integer, MaxId},
    {GuildField::LastVisit, FieldKind::Integer},
    {GuildField::Grade, FieldKind::Integer, ToInt(GuildGrade::MASTER_SUB)},
    {GuildField::JoinState, FieldKind::Integer, ToInt(GuildJoinState::APPROVAL_WAITING)},
    {GuildField::JoinedAfter, FieldKind::Integer},
    {"Rating_*", FieldKind::Integer}};
constexpr std::size_t MemberBytes = 2000; // with the ratings of a year
constexpr FieldSchema DataSchema[] = {{GuildField::Name, FieldKind::Text, 36},
                                      {GuildField::LowerName, FieldKind::Text, 72},
                                      {GuildField::Desc, FieldKind::Text, 3 * GuildInfo::DescLimit},
                                      {GuildField::MarkIndex, FieldKind::Integer, GameConstants::GuildMarkCount},
                                      {GuildField::JoinType, FieldKind::Integer, ToInt(GuildJoinType::APPROVAL)},
                                      {"CreateTime", FieldKind::Integer, MaxId},
                                      {GuildField::FreeSlots, FieldKind::Integer},
                                      {GuildField::LastVisit, FieldKind::Integer},
                                      {GuildField::Level, FieldKind::Integer, GameConstants::GuildLevelLimit + 1},
                                      {GuildField::Exp, FieldKind::Integer, MaxId}};
constexpr std::int64_t MaxRating = 200'000; // of a member in a week, with the tickets of a year

// All experience since the guild was founded.
double SumExp(const Document& guild)
{
    const auto level = static_cast<double>(GetLevel(guild));
    return level * (level - 1) / 2 * GameConstants::GuildExpStep +
           static_cast<double>(guild.GetMap(GuildField::Data).Get<std::int64_t>(GuildField::Exp, 0));
}

// --- the top-level fields of the document ---

// By how much this change raises the player's own ratings of the week.
double SumOwnRatings(const GuildChange& guild)
{
    const auto sum = [&guild](const Document& document) {
        double ratings = 0;
        for (const auto& [key, entry] : GetMembers(document))
            for (const auto& [name, value] : AsMap(&entry))
                if (IsOwnEntry(guild.context, key) && guild.IsThisWeek(name))
                    ratings += static_cast<double>(GetInteger(&value));
        return ratings;
    };
    return sum(guild.after) - sum(guild.before);
}

Refusal CheckLevel(const GuildChange& guild)
{
    const double earned = SumExp(guild.after) - SumExp(guild.before);
    const std::int64_t level = GetLevel(guild.before);
    const bool bValid = level >= GameConstants::GuildLevelLimit ? earned <= 0 && GetLevel(guild.after) == level
                                                                : earned >= 0 && earned <= SumOwnRatings(guild);
    return bValid ? Refusal()
                  : fmt::format(
                        "\"Level\" and \"EXP\" rise by no more than this player's rating of the week, up to level {}",
                        GameConstants::GuildLevelLimit);
}

Refusal CheckData(const GuildChange& guild, const Difference& field)
{
    if (!field.after)
        return fmt::format("\"{}\" must stay there", ShortenName(field.name));
    if (const Refusal refusal = CheckFieldSchema(field, DataSchema))
        return refusal;
    const std::int64_t number = GetInteger(field.after);
    if (field.name == GuildField::FreeSlots) {
        if (number != CountFreeSlots(guild.after) && number != CountFreeSlots(guild.before))
            return fmt::format("\"EmptyMemberCount\" must be {}", CountFreeSlots(guild.after));
        return guild.RequireRole(GuildRole::Applicant, field.name);
    }
    if (field.name == GuildField::LastVisit) {
        const std::int64_t lowest = GameUtil::GetServerTimeSeconds(guild.context.now - 24h);
        if (guild.IsInFuture(number) || number < std::min(lowest, GetInteger(field.before, lowest)))
            return "\"RefreshTime\" must be the second of this visit, a day old at most and not ahead of the server";
        return guild.RequireRole(GuildRole::Applicant, field.name);
    }
    if (field.name == GuildField::Level || field.name == GuildField::Exp) {
        const Refusal refusal = guild.RequireRole(GuildRole::Member, field.name);
        return refusal ? refusal : CheckLevel(guild);
    }
    if (field.name == GuildField::Desc || field.name == GuildField::MarkIndex || field.name == GuildField::JoinType)
        return guild.RequireRole(GuildRole::Master, field.name);
    return guild.RequireRole(GuildRole::WorldOnly, field.name); // its name and the day of its foundation
}

bool IsMasterSuccession(const GuildChange& guild, UtcTime time)
{
    const auto succession = FindMasterSuccession(guild.context.documents, guild.before, time);
    if (guild.role < GuildRole::Member || !succession)
        return false;
    return std::ranges::all_of(GetMembers(guild.after), [&](const Document::Field& entry) {
        const GuildGrade before = GetGrade(GetMember(guild.before, entry.name));
        const GuildGrade expected = entry.name == succession->master      ? GuildGrade::NORMAL
                                    : entry.name == succession->successor ? GuildGrade::MASTER
                                                                          : before;
        return GetGrade(AsMap(&entry.value)) == expected;
    });
}

// One field of the player's own entry.
Refusal CheckOwnField(const GuildChange& guild, const Difference& field, ServerType server, GuildJoinState joinState)
{
    if (!field.after)
        return IsRatingKey(field.name) ? Refusal()
                                       : fmt::format("\"{}\" must stay in a member's entry", ShortenName(field.name));
    const std::int64_t number = GetInteger(field.after);
    if (field.name == "NickName" && !IsOwnNickName(guild.context, server, *field.after->As<std::string>()))
        return "\"NickName\" must be \"AAUserData.NickName\" of the member's own document";
    if (field.name == GuildField::LastVisit && guild.IsInFuture(number))
        return "\"RefreshTime\" must not be ahead of the server's clock";
    if (field.name == GuildField::JoinState && number != ToInt(joinState))
        return fmt::format("\"JoinState\" must be {}, as the guild's \"JoinType\" says", ToInt(joinState));
    if (!IsRatingKey(field.name))
        return {};
    // Points of last week may come late, but not from new members: they had none, and could become master by them.
    if (!guild.IsThisWeek(field.name, field.before ? GuildChange::MaxWriteDelay : GuildChange::ClockTolerance) ||
        number < GetInteger(field.before) || number > MaxRating)
        return fmt::format("\"{}\" must be of this week, and only rises, to {} at most", ShortenName(field.name),
                           MaxRating);
    return number == 0 ? Refusal() : guild.RequireRole(GuildRole::Member, field.name);
}

bool IsComplete(const Document& entry)
{
    try {
        GuildMember member;
        DocumentFields fields = DocumentFields::Loader(entry);
        member.VisitFields(fields);
        return true;
    } catch (const DocumentError&) {
        return false;
    }
}

Refusal CheckOwnEntry(const GuildChange& guild, const Difference& entry, GuildJoinState joinState)
{
    const Document& member = AsMap(entry.after);
    const auto server = FindServer(entry.name.substr(guild.context.user.size()));
    if (!server || guild.collection != OfGroup(Collections::Guild, *server) || !IsComplete(member) ||
        member.Get<std::string>(PlayerField::UserId, "") != guild.context.user ||
        member.Get<std::int64_t>("ServerType", 0) != ToInt(*server))
        return "an entry must be complete, the player's own, and be named by its \"AAUID\" and \"ServerType\"";
    if (const Refusal refusal = CheckSchema(member, MemberSchema))
        return refusal;
    if (CountBytes(member) > MemberBytes)
        return fmt::format("a member's entry can have {} bytes at most, not {}", MemberBytes, CountBytes(member));
    const Document user = ReadOwnUser(guild.context, *server, PlayerField::Guild);
    if (!entry.before && GetGuildName(user) != guild.name)
        return "\"Guild.GuildName\" of the player's own document must name the guild"; // in one guild at a time
    for (const Difference& field : Compare(AsMap(entry.before), member))
        if (const Refusal refusal = CheckOwnField(guild, field, *server, joinState))
            return refusal;
    const bool bJoins = !entry.before || IsJoined(member) != IsJoined(AsMap(entry.before));
    const std::int64_t joinedAfter = bJoins ? FindLastVisit(guild.before) : GetJoinedAfter(AsMap(entry.before));
    return GetJoinedAfter(member) == joinedAfter
               ? Refusal()
               : fmt::format("\"JoinedAfter\" must be {}, the latest \"RefreshTime\" of the members so far",
                             joinedAfter);
}

Refusal CheckOwnEntry(const GuildChange& guild, const Difference& entry)
{
    if (!entry.after)
        return {}; // leaves, or takes back a request
    const bool bFree = GetJoinType(guild.after) == GuildJoinType::FREE;
    return CheckOwnEntry(guild, entry, bFree ? GuildJoinState::JOINED : GuildJoinState::APPROVAL_WAITING);
}

Refusal CheckOtherEntry(const GuildChange& guild, const Difference& entry)
{
    if (!entry.before)
        return fmt::format("\"{}\" must exist already, or be the player's own entry", ShortenName(entry.name));
    if (!entry.after)
        return guild.RequireRole(GuildRole::Master, entry.name);
    for (const Difference& field : Compare(AsMap(entry.before), AsMap(entry.after))) {
        if (const Refusal refusal = CheckFieldSchema(field, MemberSchema))
            return refusal;
        if (field.name == GuildField::Grade && field.after)
            continue; // see CheckGrade
        const bool bAccepted = field.name == GuildField::JoinState && IsJoined(AsMap(entry.after));
        if (const Refusal refusal = guild.RequireRole(bAccepted ? GuildRole::Master : GuildRole::WorldOnly, field.name))
            return refusal;
    }
    return {};
}

Refusal CheckGrade(const GuildChange& guild, const Difference& entry)
{
    const GuildGrade grade = GetGrade(AsMap(entry.after));
    if (grade == GetGrade(AsMap(entry.before)) || IsMasterSuccession(guild, guild.context.now) ||
        // A new week may have begun meanwhile.
        IsMasterSuccession(guild, guild.context.now - GuildChange::MaxWriteDelay))
        return {};
    return guild.RequireRole(GuildRole::Master, GuildField::Grade);
}

Refusal CheckMember(const GuildChange& guild, const Difference& entry)
{
    const Refusal refusal =
        IsOwnEntry(guild.context, entry.name) ? CheckOwnEntry(guild, entry) : CheckOtherEntry(guild, entry);
    return refusal ? refusal : CheckGrade(guild, entry);
}

// Limits of all members together; CheckMember checks each member.
Refusal CheckMembers(const GuildChange& guild)
{
    GuildInfo before;
    GuildInfo after;
    before.Load(guild.before);
    after.Load(guild.after);
    if (after.CountJoinedMembers() > std::max(before.CountJoinedMembers(), after.GetMaxMembers()))
        return fmt::format("the guild can have {} members", after.GetMaxMembers());
    if (after.CountApprovalWaiting() > std::max(before.CountApprovalWaiting(), GuildInfo::MaxApplicants))
        return fmt::format("{} players can apply at once",
                           GuildInfo::MaxApplicants); // more entries would fill the guild's document
    const int masters = CountMasters(guild.after);
    if (masters != 1 && masters != CountMasters(guild.before))
        return "\"MemberGradeType\" must be the master's in exactly one entry";
    return {};
}

Refusal CheckEach(const GuildChange& guild, const Difference& map,
                  Refusal (*check)(const GuildChange&, const Difference&))
{
    if (map.after && !map.after->As<Document>())
        return fmt::format("\"{}\" must be a map", map.name);
    for (const Difference& field : Compare(AsMap(map.before), AsMap(map.after)))
        if (const Refusal refusal = check(guild, field))
            return refusal;
    return {};
}

Refusal CheckTopLevelField(const GuildChange& guild, const Difference& part)
{
    if (part.name == GuildField::Data)
        return CheckEach(guild, part, CheckData);
    if (part.name == GuildField::Members) {
        const Refusal refusal = CheckEach(guild, part, CheckMember);
        return refusal ? refusal : CheckMembers(guild);
    }
    if (part.name == GuildField::War)
        return CheckEach(guild, part, CheckWar);
    if (IsRatingKey(part.name))
        return CheckRating(guild, part);
    return fmt::format("unknown field \"{}\"; a guild has GuildData, GuildMember, GuildWar1, Rating_*",
                       ShortenName(part.name));
}

// --- foundation ---

bool IsGuildCollection(std::string_view collection)
{
    return std::any_of(std::begin(ServerGroups), std::end(ServerGroups),
                       [&](ServerType group) { return collection == OfGroup(Collections::Guild, group); });
}

// The chat must be removed with the guild: otherwise a later guild of the same name could read it.
Refusal CheckChatRemoved(const GuildChange& guild)
{
    const DocumentReference chat{std::string(Collections::Chat), GetGuildChannel(guild.name)};
    const bool bExists = guild.context.documents.Get(chat, {"-"}).exists;
    return bExists ? fmt::format("{}/{} must be removed together with this", chat.collection, ShortenName(chat.id))
                   : Refusal();
}

Refusal CheckFoundation(const GuildChange& guild, Changes changes)
{
    const std::string name(guild.name);
    const Document& data = guild.after.GetMap(GuildField::Data);
    if (const Refusal refusal = CheckSchema(data, DataSchema))
        return refusal;
    if (guild.after.Size() != 2 || SumExp(guild.after) != 0)
        return "a new guild must have \"GuildData\" without experience, \"GuildMember\" and nothing else";
    if (data.Get<std::string>(GuildField::Name, "") != name ||
        data.Get<std::string>(GuildField::LowerName, "") != LowerName(name))
        return "\"GuildName\" and \"GuildNameLower\" must match the name of the guild's document";
    const DocumentReference claim{std::string(Collections::GuildName), LowerName(name)};
    const bool bClaimsName = std::ranges::any_of(changes, [&](const DocumentChange& other) {
        return other.document == claim && !other.existed && other.exists;
    });
    if (!bClaimsName)
        return fmt::format("{}/{} must be new, and be written together with this", claim.collection,
                           ShortenName(claim.id));

    const Document& members = GetMembers(guild.after);
    if (members.Size() != 1 || !IsOwnEntry(guild.context, members.begin()->name) ||
        !IsMaster(AsMap(&members.begin()->value)))
        return "\"GuildMember\" must contain only the founder, as master";
    for (const Difference& field : Compare({}, data))
        if (field.name == GuildField::FreeSlots || field.name == GuildField::LastVisit)
            if (const Refusal refusal = CheckData(guild, field))
                return refusal;
    const Difference founder{members.begin()->name, nullptr, &members.begin()->value};
    if (const Refusal refusal = CheckOwnEntry(guild, founder, GuildJoinState::JOINED))
        return refusal;
    return CheckChatRemoved(guild);
}

} // namespace

// --- the rules ---

bool IsInGuild(const AccessContext& context, std::string_view guildName, ServerType server)
{
    const DocumentReference guild{OfGroup(Collections::Guild, server), std::string(guildName)};
    const std::string key = context.user + "_" + std::string(EnumName(server));
    return GetMember(context.documents.Get(guild, {GuildField::Members}).data, key).Has(GuildField::JoinState);
}

bool IsGuildMember(const AccessContext& context, std::string_view guildName)
{
    for (const ServerType group : ServerGroups) {
        const DocumentReference guild{OfGroup(Collections::Guild, group), std::string(guildName)};
        const Document data = context.documents.Get(guild, {GuildField::Members}).data;
        for (const auto& [key, entry] : GetMembers(data))
            if (IsOwnEntry(context, key) && IsJoined(AsMap(&entry)))
                return true;
    }
    return false;
}

bool IsGuildCreatedOrRemoved(Changes changes, std::string_view guildName)
{
    return std::ranges::any_of(changes, [&](const DocumentChange& change) {
        return IsGuildCollection(change.document.collection) && change.document.id == guildName &&
               change.existed != change.exists;
    });
}

Refusal CheckGuildChange(const AccessContext& context, const DocumentChange& change, Changes changes)
{
    const GuildChange guild(context, change);
    if (!change.existed)
        return CheckFoundation(guild, changes);
    if (!change.exists) {
        if (const Refusal refusal = guild.RequireRole(GuildRole::Master, guild.name))
            return refusal;
        const DocumentReference claim{std::string(Collections::GuildName), LowerName(guild.name)};
        return context.documents.Get(claim, {"-"}).exists
                   ? fmt::format("{}/{} must be removed together with this", claim.collection, ShortenName(claim.id))
                   : CheckChatRemoved(guild);
    }
    for (const Difference& part : Compare(change.before, change.after))
        if (const Refusal refusal = CheckTopLevelField(guild, part))
            return refusal;
    return {};
}

Refusal CheckGuildNameChange(const AccessContext& context, const DocumentChange& change, Changes changes)
{
    const auto guild = std::ranges::find_if(changes, [&](const DocumentChange& other) {
        return IsGuildCollection(other.document.collection) && LowerName(other.document.id) == change.document.id &&
               other.existed == change.existed && other.exists == change.exists;
    });
    if (guild == changes.end() || change.existed == change.exists)
        return "the claim of a guild's name must be made and removed together with the guild";
    if (!change.exists)
        return {};
    const std::string& name = guild->document.id;
    if (ValidateName(name) || change.after != MakeClaim(GuildNames, name))
        return "a guild's name must have 2 to 12 letters or digits, and its claim be what MakeClaim makes of it";
    return IsNameTaken(context.documents, GuildNames, name, change.document.id)
               ? Refusal("the name belongs to another guild, or is too similar to its name")
               : Refusal();
}

} // namespace lantern
