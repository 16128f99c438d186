#include "cloud/GuildRules.h"

#include "cloud/ChatRules.h"
#include "cloud/Collections.h"
#include "cloud/DocumentShape.h"
#include "cloud/GuildWarMatch.h"
#include "cloud/NameClaims.h"
#include "cloud/PlayerRules.h"
#include "cloud/WorldClock.h"
#include "core/constants/Social.h"
#include "core/FeatureTypes.h"
#include "core/GameDate.h"
#include "engine/documents/DocumentText.h"
#include "features/guild/GuildInfo.h"
#include "features/guild/GuildWarOpponent.h"
#include "features/social/NameRules.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <fmt/format.h>
#include <limits>
#include <utility>
#include <vector>

namespace lantern {

namespace {

using Changes = std::span<const DocumentChange>;
using namespace std::chrono_literals;

constexpr auto ClockTolerance = 1min;      // games and the world may differ by so much
constexpr std::chrono::minutes Delay = 1h; // a write may be on its way for so long

constexpr std::size_t HighestId = std::numeric_limits<int>::max();
constexpr FieldShape MemberShape[] = {{"AAUID", FieldKind::Text, 24},
                                      {"ServerType", FieldKind::Whole, HighestId},
                                      {"ProfileID", FieldKind::Whole, HighestId},
                                      {"CostumeID", FieldKind::Whole, HighestId},
                                      {"NickName", FieldKind::Text, 36},
                                      {"Level", FieldKind::Whole},
                                      {"StageBest", FieldKind::Whole},
                                      {"AttendDate", FieldKind::Whole, HighestId},
                                      {"RefreshTime", FieldKind::Whole},
                                      {"MemberGradeType", FieldKind::Whole, ToInt(GuildGrade::MASTER_SUB)},
                                      {"JoinState", FieldKind::Whole, ToInt(GuildJoinState::APPROVAL_WAITING)},
                                      {"JoinedAfter", FieldKind::Whole},
                                      {"Rating_*", FieldKind::Whole}};
constexpr std::size_t MemberBytes = 2000; // with the ratings of a year
constexpr FieldShape DataShape[] = {{"GuildName", FieldKind::Text, 36},
                                    {"GuildNameLower", FieldKind::Text, 72},
                                    {"GuildDesc", FieldKind::Text, 3 * GuildInfo::DescLimit},
                                    {"MarkIndex", FieldKind::Whole, GameConstants::GuildMarkCount},
                                    {"JoinType", FieldKind::Whole, ToInt(GuildJoinType::APPROVAL)},
                                    {"CreateTime", FieldKind::Whole, HighestId},
                                    {"EmptyMemberCount", FieldKind::Whole},
                                    {"RefreshTime", FieldKind::Whole},
                                    {"Level", FieldKind::Whole, GameConstants::GuildLevelLimit + 1},
                                    {"EXP", FieldKind::Whole, HighestId}};
constexpr std::size_t WarDayBytes = 30'000; // with all members of the day; three such days leave room for the others
constexpr FieldShape WarEntry[] = {{"AAUID", FieldKind::Text, 24},
                                   {"NickName", FieldKind::Text, 72},
                                   {"Win", FieldKind::Flag},
                                   {"NodeIndex", FieldKind::Whole, GameConstants::GuildWarSlotCount - 1},
                                   {"DoingBattle", FieldKind::Whole, 1000},
                                   {"*", FieldKind::Whole}};
constexpr FieldShape WarEntries[] = {{"*", FieldKind::Map, 20, WarEntry}};
constexpr FieldShape WarShape[] = {{"EnemyGuildName", FieldKind::Text, 72},
                                   {"MarkIndex", FieldKind::Whole, GameConstants::GuildMarkCount},
                                   {"GuildWarMember", FieldKind::Map, GameConstants::GuildWarSlotCount, WarEntries},
                                   {"GuildWarBattleLog", FieldKind::Map, 1000, WarEntries}};
constexpr auto BonusShape = [] {
    std::array<FieldShape, GuildWarOpponent::Weekdays.size()> shape;
    for (std::size_t day = 0; day < shape.size(); ++day)
        shape[day] = {GuildWarOpponent::Weekdays[day], FieldKind::Whole, GuildWarOpponent::HighestBonus};
    return shape;
}();
constexpr std::int64_t HighestRating = 200'000; // of a member in a week, with the tickets of a year

// --- reading a guild ---

GuildGrade GetGrade(const Document& member)
{
    return static_cast<GuildGrade>(member.Get<std::int64_t>("MemberGradeType", ToInt(GuildGrade::NORMAL)));
}

bool IsJoined(const Document& member)
{
    return member.Get<std::int64_t>("JoinState", 0) == ToInt(GuildJoinState::JOINED);
}

std::int64_t GetLastVisit(const Document& member)
{
    return member.Get<std::int64_t>("RefreshTime", 0);
}

// None stands with founders, and with those who came before anybody bore one.
std::int64_t GetJoinedAfter(const Document& member)
{
    return member.Get<std::int64_t>("JoinedAfter", 0);
}

bool IsMaster(const Document& member)
{
    return IsJoined(member) && GetGrade(member) == GuildGrade::MASTER;
}

// A player has an entry for each server on which he plays, "ID_SERVER".
bool IsOwnEntry(const DocumentRequest& request, std::string_view key)
{
    return !request.user.empty() && key.starts_with(request.user + "_");
}

const Document& AsMap(const Value* value)
{
    static const Document empty;
    const Document* map = value ? value->As<Document>() : nullptr;
    return map ? *map : empty;
}

std::int64_t GetWeeklyRating(const Document& member, int week)
{
    return std::clamp<std::int64_t>(member.Get<std::int64_t>(GetRatingKey(week), 0), 0,
                                    GameConstants::GuildWeeklyRatingLimit);
}

int CountMasters(const Document& members)
{
    return static_cast<int>(
        std::ranges::count_if(members, [](const Document::Field& entry) { return IsMaster(AsMap(&entry.value)); }));
}

std::int64_t GetWhole(const Value* value, std::int64_t otherwise = 0)
{
    const auto* number = value ? value->As<std::int64_t>() : nullptr;
    return number ? *number : otherwise;
}

// All experience since the foundation.
double SumExp(const Document& data)
{
    const auto level = static_cast<double>(data.Get<std::int64_t>("Level", 1));
    return level * (level - 1) / 2 * GameConstants::GuildExpStep +
           static_cast<double>(data.Get<std::int64_t>("EXP", 0));
}

// What a player is to a guild. Whoever may do something may do it from that standing on.
enum class Standing
{
    Stranger,
    Applicant,
    Member,
    Master,
    Nobody
};

struct Guild
{
    Guild(const DocumentRequest& request, const DocumentChange& change)
        : request(request),
          collection(change.document.collection),
          name(change.document.id),
          after(request.documents.Get(change.document).data),
          before(after)
    {
        for (const auto& [field, value] : change.after)
            before.Erase(field);
        for (const auto& [field, value] : change.before)
            before.Set(field, value);
        for (const Document* document : {&before, &after}) // joins with this change, has asked to, or no longer wants
            for (const auto& [key, entry] : document->GetMap("GuildMember"))
                if (IsOwnEntry(request, key))
                    standing = Standing::Applicant;
        for (const auto& [key, entry] : before.GetMap("GuildMember"))
            if (IsOwnEntry(request, key) && IsJoined(AsMap(&entry)))
                standing = std::max(standing, IsMaster(AsMap(&entry)) ? Standing::Master : Standing::Member);
    }

    Refusal Demand(Standing needed, std::string_view what) const
    {
        constexpr std::string_view Who[] = {"everybody changes", "only members and who asks for a place change",
                                            "only members change", "only the master changes", "nobody changes"};
        return standing >= needed ? Refusal() : fmt::format("{} \"{}\"", Who[ToInt(needed)], ShortenName(what));
    }

    // Around the turn of a week, writes of both are on their way.
    bool IsThisWeek(std::string_view ratingKey, std::chrono::minutes delay = Delay) const
    {
        return ratingKey == GetRatingKey(GameUtil::GetWeekKey(0, request.now - delay)) ||
               ratingKey == GetRatingKey(GameUtil::GetWeekKey(0, request.now + ClockTolerance));
    }
    bool IsAhead(std::int64_t seconds) const
    {
        return seconds > GameUtil::GetServerTimeSeconds(request.now + ClockTolerance);
    }

    const DocumentRequest& request;
    std::string_view collection;
    std::string_view name;
    Document after;
    Document before;
    Standing standing = Standing::Stranger;
};

// --- changes of its maps ---

struct Difference
{
    std::string_view name;
    const Value* before; // none when it is new
    const Value* after;  // none when it is gone
};

std::vector<Difference> Compare(const Document& before, const Document& after)
{
    std::vector<Difference> differences;
    for (const auto& [name, value] : after)
        if (const Value* old = before.Find(name); !old || *old != value)
            differences.push_back({name, old, &value});
    for (const auto& [name, value] : before)
        if (!after.Has(name))
            differences.push_back({name, &value, nullptr});
    return differences;
}

Refusal CheckShapeOf(const Difference& field, std::span<const FieldShape> shape)
{
    return field.after ? CheckShape({{std::string(field.name), *field.after}}, shape) : Refusal();
}

// --- the parts of the document ---

// What this player does for the guild with this change.
double SumEfforts(const Guild& guild)
{
    const auto sum = [&guild](const Document& document) {
        double efforts = 0;
        for (const auto& [key, entry] : document.GetMap("GuildMember"))
            for (const auto& [name, value] : AsMap(&entry))
                if (IsOwnEntry(guild.request, key) && guild.IsThisWeek(name))
                    efforts += static_cast<double>(GetWhole(&value));
        return efforts;
    };
    return sum(guild.after) - sum(guild.before);
}

Refusal CheckLevel(const Guild& guild)
{
    const Document& before = guild.before.GetMap("GuildData");
    const Document& after = guild.after.GetMap("GuildData");
    const double earned = SumExp(after) - SumExp(before);
    const std::int64_t level = before.Get<std::int64_t>("Level", 1);
    const bool bRight = level >= GameConstants::GuildLevelLimit
                            ? earned <= 0 && after.Get<std::int64_t>("Level", 1) == level
                            : earned >= 0 && earned <= SumEfforts(guild);
    return bRight ? Refusal()
                  : fmt::format(
                        "\"Level\" and \"EXP\" rise by no more than this player's rating of the week, up to level {}",
                        GameConstants::GuildLevelLimit);
}

Refusal CheckData(const Guild& guild, const Difference& field)
{
    if (!field.after)
        return fmt::format("\"{}\" must stay there", ShortenName(field.name));
    if (const Refusal refusal = CheckShapeOf(field, DataShape))
        return refusal;
    const std::int64_t number = GetWhole(field.after);
    if (field.name == "EmptyMemberCount") {
        if (number != CountOpenPlaces(guild.after) && number != CountOpenPlaces(guild.before))
            return fmt::format("\"EmptyMemberCount\" must be {}", CountOpenPlaces(guild.after));
        return guild.Demand(Standing::Applicant, field.name);
    }
    if (field.name == "RefreshTime") {
        const std::int64_t lowest = GameUtil::GetServerTimeSeconds(guild.request.now - 24h);
        if (guild.IsAhead(number) || number < std::min(lowest, GetWhole(field.before, lowest)))
            return "\"RefreshTime\" must be the second of this visit, a day old at most and not ahead of the server";
        return guild.Demand(Standing::Applicant, field.name);
    }
    if (field.name == "Level" || field.name == "EXP") {
        const Refusal refusal = guild.Demand(Standing::Member, field.name);
        return refusal ? refusal : CheckLevel(guild);
    }
    if (field.name == "GuildDesc" || field.name == "MarkIndex" || field.name == "JoinType")
        return guild.Demand(Standing::Master, field.name);
    return guild.Demand(Standing::Nobody, field.name); // its name and the day of its foundation
}

bool IsHandOver(const Guild& guild, UtcTime time)
{
    const auto handOver = FindHandOver(guild.request.documents, guild.before, time);
    if (guild.standing < Standing::Member || !handOver)
        return false;
    return std::ranges::all_of(guild.after.GetMap("GuildMember"), [&](const Document::Field& entry) {
        const GuildGrade before = GetGrade(guild.before.GetMap("GuildMember").GetMap(entry.name));
        const GuildGrade expected = entry.name == handOver->master ? GuildGrade::NORMAL
                                    : entry.name == handOver->heir ? GuildGrade::MASTER
                                                                   : before;
        return GetGrade(AsMap(&entry.value)) == expected;
    });
}

// One field of the player's own entry.
Refusal CheckOwnField(const Guild& guild, const Difference& field, ServerType server, GuildJoinState joinState)
{
    if (!field.after)
        return field.name.starts_with("Rating_")
                   ? Refusal()
                   : fmt::format("\"{}\" must stay in a member's entry", ShortenName(field.name));
    const std::int64_t number = GetWhole(field.after);
    if (field.name == "NickName" && !IsOwnNickName(guild.request, server, *field.after->As<std::string>()))
        return "\"NickName\" must be \"AAUserData.NickName\" of the member's own document";
    if (field.name == "RefreshTime" && guild.IsAhead(number))
        return "\"RefreshTime\" must not be ahead of the server's clock";
    if (field.name == "JoinState" && number != ToInt(joinState))
        return fmt::format("\"JoinState\" must be {}, as the guild's \"JoinType\" says", ToInt(joinState));
    if (!field.name.starts_with("Rating_"))
        return {};
    // Points of last week may come late, but whoever comes after it had none: he would inherit the guild by them.
    if (!guild.IsThisWeek(field.name, field.before ? Delay : ClockTolerance) || number < GetWhole(field.before) ||
        number > HighestRating)
        return fmt::format("\"{}\" must be of this week, and only rises, to {} at most", ShortenName(field.name),
                           HighestRating);
    return number == 0 ? Refusal() : guild.Demand(Standing::Member, field.name);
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

Refusal CheckOwnEntry(const Guild& guild, const Difference& entry, GuildJoinState joinState)
{
    const Document& member = AsMap(entry.after);
    const auto server = FindServer(entry.name.substr(guild.request.user.size()));
    if (!server || guild.collection != OfGroup(Collections::Guild, *server) || !IsComplete(member) ||
        member.Get<std::string>("AAUID", "") != guild.request.user ||
        member.Get<std::int64_t>("ServerType", 0) != ToInt(*server))
        return "a member's entry must be called by his \"AAUID\" and \"ServerType\", be his own, and lack nothing";
    if (const Refusal refusal = CheckShape(member, MemberShape))
        return refusal;
    if (CountBytes(member) > MemberBytes)
        return fmt::format("a member's entry may take {} bytes, not {}", MemberBytes, CountBytes(member));
    const Document user = ReadOwnUser(guild.request, *server, "Guild");
    if (!entry.before && user.GetMap("Guild").Get<std::string>("GuildName", "") != guild.name)
        return "\"Guild.GuildName\" of the player's own document must name the guild"; // he has left the one before
    for (const Difference& field : Compare(AsMap(entry.before), member))
        if (const Refusal refusal = CheckOwnField(guild, field, *server, joinState))
            return refusal;
    const bool bComesIn = !entry.before || IsJoined(member) != IsJoined(AsMap(entry.before));
    const std::int64_t joinedAfter = bComesIn ? FindLastVisit(guild.before) : GetJoinedAfter(AsMap(entry.before));
    return GetJoinedAfter(member) == joinedAfter
               ? Refusal()
               : fmt::format("\"JoinedAfter\" must be {}, the latest \"RefreshTime\" of the members whom he found",
                             joinedAfter);
}

Refusal CheckOwnEntry(const Guild& guild, const Difference& entry)
{
    if (!entry.after)
        return {}; // leaves, or takes back a request
    const bool bFree = guild.after.GetMap("GuildData").Get<std::int64_t>("JoinType", 0) == ToInt(GuildJoinType::FREE);
    return CheckOwnEntry(guild, entry, bFree ? GuildJoinState::JOINED : GuildJoinState::APPROVAL_WAITING);
}

Refusal CheckOtherEntry(const Guild& guild, const Difference& entry)
{
    if (!entry.before)
        return fmt::format("\"{}\" must be there already, or be the player's own: he joins for nobody else",
                           ShortenName(entry.name));
    if (!entry.after)
        return guild.Demand(Standing::Master, entry.name);
    for (const Difference& field : Compare(AsMap(entry.before), AsMap(entry.after))) {
        if (const Refusal refusal = CheckShapeOf(field, MemberShape))
            return refusal;
        if (field.name == "MemberGradeType" && field.after)
            continue; // see CheckGrade
        const bool bAccepted = field.name == "JoinState" && IsJoined(AsMap(entry.after));
        if (const Refusal refusal = guild.Demand(bAccepted ? Standing::Master : Standing::Nobody, field.name))
            return refusal;
    }
    return {};
}

Refusal CheckGrade(const Guild& guild, const Difference& entry)
{
    const GuildGrade grade = GetGrade(AsMap(entry.after));
    if (grade == GetGrade(AsMap(entry.before)) || IsHandOver(guild, guild.request.now) ||
        IsHandOver(guild, guild.request.now - Delay)) // a new week may have begun meanwhile
        return {};
    return guild.Demand(Standing::Master, "MemberGradeType");
}

Refusal CheckMember(const Guild& guild, const Difference& entry)
{
    const Refusal refusal =
        IsOwnEntry(guild.request, entry.name) ? CheckOwnEntry(guild, entry) : CheckOtherEntry(guild, entry);
    return refusal ? refusal : CheckGrade(guild, entry);
}

// Of all members together, after each for himself.
Refusal CheckMembers(const Guild& guild)
{
    GuildInfo before;
    GuildInfo after;
    before.Load(guild.before);
    after.Load(guild.after);
    if (after.CountJoinedMembers() > std::max(before.CountJoinedMembers(), after.GetMaxMembers()))
        return fmt::format("the guild has places for {} members", after.GetMaxMembers());
    if (after.CountApprovalWaiting() > std::max(before.CountApprovalWaiting(), GuildInfo::MostWaiting))
        return fmt::format("{} may ask for a place at once", GuildInfo::MostWaiting); // more would bury the guild
    const int masters = CountMasters(guild.after.GetMap("GuildMember"));
    if (masters != 1 && masters != CountMasters(guild.before.GetMap("GuildMember")))
        return "\"MemberGradeType\" must be the master's in exactly one entry";
    return {};
}

// Whom the guild fights, without how it goes.
Document GetOpponent(const Document& day)
{
    Document opponent = day;
    opponent.Erase("GuildWarBattleLog");
    for (const auto& [place, entry] : day.GetMap("GuildWarMember"))
        opponent.Map("GuildWarMember").Map(place).Erase({"DoingBattle", "DoingBattleTime", "Hp"});
    return opponent;
}

// Whom the first of the members finds, all fight until the day is over.
Refusal CheckOpponent(const Guild& guild, const Difference& day, UtcTime time)
{
    if (day.before)
        return GetOpponent(AsMap(day.after)) == GetOpponent(AsMap(day.before))
                   ? Refusal()
                   : fmt::format("\"GuildWar1.{}\" must stay the war against the same guild", day.name);
    const DocumentReference own{std::string(guild.collection), std::string(guild.name)};
    const DocumentReference enemy{own.collection, AsMap(day.after).Get<std::string>("EnemyGuildName", "")};
    const DocumentSnapshot found = guild.request.documents.Get(enemy, {"GuildData", "GuildMember"});
    return found.exists && IsRival(guild.request.documents, own, enemy, time) &&
                   GetOpponent(AsMap(day.after)) == GetOpponent(BuildWarDay(found.data, time))
               ? Refusal()
               : fmt::format("\"GuildWar1.{}\" must be what BuildWarDay makes of another guild with a rating near this "
                             "one's",
                             day.name);
}

// War days and bonuses, by day and week. Clearing away the old ones is the master's.
Refusal CheckWar(const Guild& guild, const Difference& day)
{
    if (!day.after)
        return guild.Demand(Standing::Master, day.name);
    int date = 0;
    const auto end = std::from_chars(day.name.data(), day.name.data() + day.name.size(), date).ptr;
    const auto suffix = day.name.substr(end - day.name.data());
    const UtcTime first = guild.request.now - Delay;
    const UtcTime last = guild.request.now + ClockTolerance;
    const bool bNow = suffix.empty()
                          ? date == GameUtil::GetServerDateKey(first) || date == GameUtil::GetServerDateKey(last)
                          : suffix == "_Bouns" && guild.IsThisWeek(GetRatingKey(date));
    const bool bPadded = day.name.starts_with('0'); // one day could stand there under many names
    if (!bNow || bPadded || !day.after->As<Document>() || CountBytes(AsMap(day.after)) > WarDayBytes)
        return fmt::format("\"GuildWar1.{}\" must be a map for today, or for this week's bonus, of {} bytes at most",
                           ShortenName(day.name), WarDayBytes);
    if (const Refusal refusal = CheckShape(AsMap(day.after), suffix.empty() ? std::span<const FieldShape>(WarShape)
                                                                            : std::span<const FieldShape>(BonusShape)))
        return refusal;
    if (const Refusal refusal = guild.Demand(Standing::Member, day.name))
        return refusal;
    return suffix.empty() ? CheckOpponent(guild, day, date == GameUtil::GetServerDateKey(last) ? last : first)
                          : Refusal();
}

Refusal CheckRating(const Guild& guild, const Difference& rating)
{
    if (!rating.after)
        return guild.Demand(Standing::Master, rating.name);
    int week = 0;
    std::from_chars(rating.name.data() + rating.name.find('_') + 1, rating.name.data() + rating.name.size(), week);
    if (!guild.IsThisWeek(rating.name) ||
        *rating.after != Value(Document{{"Rating", SumGuildRating(guild.after, week)}}))
        return fmt::format("\"{}\" must be of this week, and hold the sum of its members, {}", ShortenName(rating.name),
                           SumGuildRating(guild.after, week));
    return guild.Demand(Standing::Applicant, rating.name);
}

Refusal CheckEach(const Guild& guild, const Difference& map, Refusal (*check)(const Guild&, const Difference&))
{
    if (map.after && !map.after->As<Document>())
        return fmt::format("\"{}\" must be a map", map.name);
    for (const Difference& field : Compare(AsMap(map.before), AsMap(map.after)))
        if (const Refusal refusal = check(guild, field))
            return refusal;
    return {};
}

Refusal CheckPart(const Guild& guild, const Difference& part)
{
    if (part.name == "GuildData")
        return CheckEach(guild, part, CheckData);
    if (part.name == "GuildMember") {
        const Refusal refusal = CheckEach(guild, part, CheckMember);
        return refusal ? refusal : CheckMembers(guild);
    }
    if (part.name == "GuildWar1")
        return CheckEach(guild, part, CheckWar);
    if (part.name.starts_with("Rating_"))
        return CheckRating(guild, part);
    return fmt::format("\"{}\" isn't known here, only GuildData, GuildMember, GuildWar1, Rating_*",
                       ShortenName(part.name));
}

// --- foundation ---

bool IsGuildCollection(std::string_view collection)
{
    return std::any_of(std::begin(ServerGroups), std::end(ServerGroups),
                       [&](ServerType group) { return collection == OfGroup(Collections::Guild, group); });
}

// What the members of a dissolved guild have said isn't for those of another one by its name.
Refusal CheckChatGone(const Guild& guild)
{
    const DocumentReference chat{std::string(Collections::Chat), GetGuildChannel(guild.name)};
    const bool bThere = guild.request.documents.Get(chat, {"-"}).exists;
    return bThere ? fmt::format("{}/{} must be removed together with this", chat.collection, ShortenName(chat.id))
                  : Refusal();
}

Refusal CheckFoundation(const Guild& guild, Changes changes)
{
    const std::string name(guild.name);
    const Document& data = guild.after.GetMap("GuildData");
    if (const Refusal refusal = CheckShape(data, DataShape))
        return refusal;
    if (guild.after.Size() != 2 || SumExp(data) != 0)
        return "a new guild must have \"GuildData\" without experience, \"GuildMember\" and nothing else";
    if (data.Get<std::string>("GuildName", "") != name ||
        data.Get<std::string>("GuildNameLower", "") != LowerName(name))
        return "\"GuildName\" and \"GuildNameLower\" must be what the guild's document is called";
    const DocumentReference claim{std::string(Collections::GuildName), LowerName(name)};
    const bool bClaimsName = std::ranges::any_of(changes, [&](const DocumentChange& other) {
        return other.document == claim && !other.existed && other.exists;
    });
    if (!bClaimsName)
        return fmt::format("{}/{} must be new, and be written together with this", claim.collection,
                           ShortenName(claim.id));

    const Document& members = guild.after.GetMap("GuildMember");
    if (members.Size() != 1 || !IsOwnEntry(guild.request, members.begin()->name) ||
        !IsMaster(AsMap(&members.begin()->value)))
        return "\"GuildMember\" must hold the founder as master, and nobody else";
    for (const Difference& field : Compare({}, data))
        if (field.name == "EmptyMemberCount" || field.name == "RefreshTime")
            if (const Refusal refusal = CheckData(guild, field))
                return refusal;
    const Difference founder{members.begin()->name, nullptr, &members.begin()->value};
    if (const Refusal refusal = CheckOwnEntry(guild, founder, GuildJoinState::JOINED))
        return refusal;
    return CheckChatGone(guild);
}

} // namespace

// --- what a guild's document says ---

int CountOpenPlaces(const Document& guild)
{
    GuildInfo info;
    info.Load(guild);
    return info.GetMaxMembers() - info.CountJoinedMembers();
}

std::int64_t SumGuildRating(const Document& guild, int week)
{
    std::int64_t sum = 0;
    for (const auto& [key, entry] : guild.GetMap("GuildMember"))
        if (IsJoined(AsMap(&entry)))
            sum += GetWeeklyRating(AsMap(&entry), week);
    for (const auto& [day, bonus] : guild.GetMap("GuildWar1").GetMap(std::to_string(week) + "_Bouns"))
        sum += std::clamp<std::int64_t>(GetWhole(&bonus), 0, GuildWarOpponent::HighestBonus);
    return sum;
}

std::int64_t FindLastVisit(const Document& guild)
{
    std::int64_t last = 0;
    for (const auto& [key, entry] : guild.GetMap("GuildMember"))
        last = std::max(last, GetLastVisit(AsMap(&entry)));
    return last;
}

std::optional<HandOver> FindHandOver(DocumentReader& documents, const Document& guild, UtcTime now)
{
    const Document& members = guild.GetMap("GuildMember");
    HandOver handOver;
    std::int64_t masterVisit = 0;
    for (const auto& [key, entry] : members)
        if (IsMaster(AsMap(&entry))) {
            handOver.master = key;
            masterVisit = std::max(masterVisit, GetLastVisit(AsMap(&entry)));
        }
    if (handOver.master.empty() ||
        GameUtil::GetServerTimeSeconds(now) - masterVisit + 1 < GameConstants::GuildHandOverSeconds)
        return std::nullopt;

    std::pair highest(false, std::int64_t{-1});
    for (const auto& [key, entry] : members) {
        const Document& member = AsMap(&entry);
        if (IsJoined(member) && !IsMaster(member) && GetJoinedAfter(member) < masterVisit) {
            const std::pair merit(GetWeeklyRating(member, GameUtil::GetWeekKey(1, now)) > 0,
                                  GetWeeklyRating(member, GameUtil::GetWeekKey(0, now)));
            if (merit > highest) {
                highest = merit;
                handOver.heir = key;
            }
        }
    }
    if (handOver.heir.empty() || !IsTimeProven(documents, now))
        return std::nullopt;
    return handOver;
}

// --- the rules ---

bool IsInGuild(const DocumentRequest& request, std::string_view guildName, ServerType server)
{
    const DocumentReference guild{OfGroup(Collections::Guild, server), std::string(guildName)};
    const std::string key = request.user + "_" + std::string(EnumName(server));
    return request.documents.Get(guild, {"GuildMember"}).data.GetMap("GuildMember").GetMap(key).Has("JoinState");
}

bool IsGuildMember(const DocumentRequest& request, std::string_view guildName)
{
    for (const ServerType group : ServerGroups) {
        const DocumentReference guild{OfGroup(Collections::Guild, group), std::string(guildName)};
        const Document data = request.documents.Get(guild, {"GuildMember"}).data;
        for (const auto& [key, entry] : data.GetMap("GuildMember"))
            if (IsOwnEntry(request, key) && IsJoined(AsMap(&entry)))
                return true;
    }
    return false;
}

bool ComesOrGoes(Changes changes, std::string_view guildName)
{
    return std::ranges::any_of(changes, [&](const DocumentChange& change) {
        return IsGuildCollection(change.document.collection) && change.document.id == guildName &&
               change.existed != change.exists;
    });
}

Refusal CheckGuildChange(const DocumentRequest& request, const DocumentChange& change, Changes changes)
{
    const Guild guild(request, change);
    if (!change.existed)
        return CheckFoundation(guild, changes);
    if (!change.exists) {
        if (const Refusal refusal = guild.Demand(Standing::Master, guild.name))
            return refusal;
        const DocumentReference claim{std::string(Collections::GuildName), LowerName(guild.name)};
        return request.documents.Get(claim, {"-"}).exists
                   ? fmt::format("{}/{} must be removed together with this", claim.collection, ShortenName(claim.id))
                   : CheckChatGone(guild);
    }
    for (const Difference& part : Compare(change.before, change.after))
        if (const Refusal refusal = CheckPart(guild, part))
            return refusal;
    return {};
}

Refusal CheckGuildNameChange(const DocumentRequest& request, const DocumentChange& change, Changes changes)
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
    if (FindNameFault(name) || change.after != MakeClaim(GuildNames, name))
        return "a guild's name must have 2 to 12 letters or digits, and its claim be what MakeClaim makes of it";
    return IsNameTaken(request.documents, GuildNames, name, change.document.id)
               ? Refusal("the name is taken by another guild, or looks like its name")
               : Refusal();
}

} // namespace lantern
