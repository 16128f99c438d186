#include "cloud/GuildRules.h"

#include "cloud/Collections.h"
#include "core/constants/Social.h"
#include "core/FeatureTypes.h"
#include "core/GameDate.h"

#include <algorithm>
#include <vector>

namespace lantern {

namespace {

// --- reading a guild ---

GuildGrade GetGrade(const Document& member)
{
    return static_cast<GuildGrade>(member.Get<int64_t>("MemberGradeType", ToInt(GuildGrade::NORMAL)));
}

bool IsJoined(const Document& member)
{
    return member.Get<int64_t>("JoinState", 0) == ToInt(GuildJoinState::JOINED);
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
    Guild(const DocumentRequest& request, const DocumentChange& change) : request(request)
    {
        const Document now = request.documents.Get(change.document, {"GuildMember", "GuildData"}).data;
        const auto isChanged = [&](const char* name) { return change.before.Has(name) || change.after.Has(name); };
        membersAfter = now.GetMap("GuildMember");
        membersBefore = isChanged("GuildMember") ? change.before.GetMap("GuildMember") : membersAfter;
        joinType = static_cast<GuildJoinType>(now.GetMap("GuildData").Get<int64_t>("JoinType", 0));

        for (const auto& [key, entry] : membersAfter) // joins with this change, or has asked to
            if (IsOwnEntry(request, key))
                standing = Standing::Applicant;
        for (const auto& [key, entry] : membersBefore)
            if (IsOwnEntry(request, key) && IsJoined(AsMap(&entry)))
                standing = std::max(standing, GetGrade(AsMap(&entry)) == GuildGrade::MASTER ? Standing::Master
                                                                                            : Standing::Member);
    }

    Refusal Demand(Standing needed, std::string_view what) const
    {
        if (standing >= needed)
            return {};
        return "the player's standing in the guild is too low to change " + std::string(what);
    }

    const DocumentRequest& request;
    Document membersBefore;
    Document membersAfter;
    GuildJoinType joinType;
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

// --- the parts of the document ---

Refusal CheckData(const Guild& guild, const Difference& field)
{
    if (!field.after)
        return "a guild's data only change";
    if (field.name == "EmptyMemberCount" || field.name == "RefreshTime")
        return guild.Demand(Standing::Applicant, field.name);
    if (field.name == "Level" || field.name == "EXP")
        return guild.Demand(Standing::Member, field.name);
    if (field.name == "GuildDesc" || field.name == "MarkIndex" || field.name == "JoinType")
        return guild.Demand(Standing::Master, field.name);
    return guild.Demand(Standing::Nobody, field.name); // its name and the day of its foundation
}

// Once the master has been away for a week, any member may pass the guild on, and only to the first other member.
bool IsHandOver(const Guild& guild)
{
    std::string_view master;
    std::string_view heir;
    for (const auto& [key, entry] : guild.membersBefore) {
        const Document& member = AsMap(&entry);
        const int64_t away = GameUtil::GetServerTimeSeconds() - member.Get<int64_t>("RefreshTime", 0) + 1;
        if (GetGrade(member) == GuildGrade::MASTER && away >= GameConstants::GuildHandOverSeconds)
            master = key;
        else if (heir.empty() && IsJoined(member))
            heir = key;
    }
    if (guild.standing < Standing::Member || master.empty() || heir.empty())
        return false;
    return std::all_of(guild.membersAfter.begin(), guild.membersAfter.end(), [&](const Document::Field& entry) {
        const GuildGrade before = GetGrade(guild.membersBefore.GetMap(entry.name));
        const GuildGrade expected = entry.name == master ? GuildGrade::NORMAL
                                    : entry.name == heir ? GuildGrade::MASTER
                                                         : before;
        return GetGrade(AsMap(&entry.value)) == expected;
    });
}

Refusal CheckOwnEntry(const Guild& guild, const Difference& entry)
{
    if (!entry.after)
        return {}; // leaves, or takes back a request
    const Document& member = AsMap(entry.after);
    if (member.Get<std::string>("AAUID", "") != guild.request.user || !member.Has("JoinState"))
        return "a member's entry says who it is and whether he has joined";
    const auto joinState =
        guild.joinType == GuildJoinType::FREE ? GuildJoinState::JOINED : GuildJoinState::APPROVAL_WAITING;
    for (const Difference& field : Compare(AsMap(entry.before), member))
        if (field.name == "JoinState" && *field.after != Value(ToInt(joinState)))
            return "players join as the guild takes them";
    return {};
}

Refusal CheckOtherEntry(const Guild& guild, const Difference& entry)
{
    if (!entry.before)
        return "players only join for themselves";
    if (!entry.after)
        return guild.Demand(Standing::Master, "other members");
    for (const Difference& field : Compare(AsMap(entry.before), AsMap(entry.after)))
        if (field.name != "MemberGradeType")
            if (const Refusal refusal = guild.Demand(
                    field.name == "JoinState" && field.after ? Standing::Master : Standing::Nobody, field.name))
                return refusal;
    return {};
}

Refusal CheckGrade(const Guild& guild, const Difference& entry)
{
    const GuildGrade grade = GetGrade(AsMap(entry.after));
    const bool resigns = grade == GuildGrade::NORMAL && IsOwnEntry(guild.request, entry.name);
    if (grade == GetGrade(AsMap(entry.before)) || resigns || IsHandOver(guild))
        return {};
    return guild.Demand(Standing::Master, "grades");
}

Refusal CheckMember(const Guild& guild, const Difference& entry)
{
    const auto check = IsOwnEntry(guild.request, entry.name) ? CheckOwnEntry : CheckOtherEntry;
    if (const Refusal refusal = check(guild, entry))
        return refusal;
    return CheckGrade(guild, entry);
}

// War days and bonuses, by day and week. Clearing away the old ones is the master's.
Refusal CheckWar(const Guild& guild, const Difference& day)
{
    return guild.Demand(day.after ? Standing::Member : Standing::Master, "the guild war");
}

Refusal CheckEach(const Guild& guild, const Difference& map, Refusal (*check)(const Guild&, const Difference&))
{
    for (const Difference& field : Compare(AsMap(map.before), AsMap(map.after)))
        if (const Refusal refusal = check(guild, field))
            return refusal;
    return {};
}

Refusal CheckPart(const Guild& guild, const Difference& part)
{
    if (part.name == "GuildData")
        return CheckEach(guild, part, CheckData);
    if (part.name == "GuildMember")
        return CheckEach(guild, part, CheckMember);
    if (part.name == "GuildWar1")
        return CheckEach(guild, part, CheckWar);
    if (part.name.starts_with("Rating_"))
        return guild.Demand(part.after ? Standing::Applicant : Standing::Master, "its rating");
    return "a guild has no " + std::string(part.name);
}

// --- foundation ---

bool IsGuildCollection(std::string_view collection)
{
    return std::any_of(std::begin(ServerGroups), std::end(ServerGroups),
                       [&](ServerType group) { return collection == OfGroup(Collections::Guild, group); });
}

// The guild in which the player was before, by his own document.
std::string FindFormerGuild(const DocumentRequest& request, std::string_view memberKey,
                            std::span<const DocumentChange> changes)
{
    const auto server = ParseEnum<ServerType>(memberKey.substr(request.user.size() + 1));
    const DocumentReference user{OfServer(Collections::User, server.value_or(ServerType::KOR1)), request.user};
    Document data = request.documents.Get(user, {"Guild"}).data;
    for (const DocumentChange& change : changes)
        if (change.document == user && (change.before.Has("Guild") || change.after.Has("Guild")))
            data = change.before;
    return data.GetMap("Guild").Get<std::string>("GuildName", "");
}

Refusal CheckFoundation(const DocumentRequest& request, const DocumentChange& change,
                        std::span<const DocumentChange> changes)
{
    const std::string& name = change.document.id;
    const Document& data = change.after.GetMap("GuildData");
    if (data.Get<std::string>("GuildName", "") != name ||
        data.Get<std::string>("GuildNameLower", "") != LowerName(name))
        return "a guild bears its name";
    const bool claimsName = std::any_of(changes.begin(), changes.end(), [&](const DocumentChange& other) {
        return other.document == DocumentReference{std::string(Collections::GuildName), LowerName(name)} &&
               !other.existed && other.exists;
    });
    if (!claimsName)
        return "this name is taken";

    const Document& members = change.after.GetMap("GuildMember");
    if (members.Size() != 1 || !IsOwnEntry(request, members.begin()->name))
        return "a guild begins with its founder";
    const Document& founder = AsMap(&members.begin()->value);
    if (GetGrade(founder) != GuildGrade::MASTER || !IsJoined(founder))
        return "the founder is the master";
    const std::string former = FindFormerGuild(request, members.begin()->name, changes);
    if (former != name && IsGuildMember(request, former))
        return "the founder is in another guild";
    return {};
}

} // namespace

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

Refusal CheckGuildChange(const DocumentRequest& request, const DocumentChange& change,
                         std::span<const DocumentChange> changes)
{
    if (!change.existed)
        return CheckFoundation(request, change, changes);
    const Guild guild(request, change);
    if (!change.exists)
        return guild.Demand(Standing::Master, "its existence");
    for (const Difference& part : Compare(change.before, change.after))
        if (const Refusal refusal = CheckPart(guild, part))
            return refusal;
    return {};
}

Refusal CheckGuildNameChange(const DocumentRequest&, const DocumentChange& change,
                             std::span<const DocumentChange> changes)
{
    const bool belongs = std::any_of(changes.begin(), changes.end(), [&](const DocumentChange& guild) {
        return IsGuildCollection(guild.document.collection) && LowerName(guild.document.id) == change.document.id &&
               guild.existed == change.existed && guild.exists == change.exists;
    });
    if (!belongs || change.existed == change.exists)
        return "a guild's name comes and goes with the guild";
    return {};
}

} // namespace lantern
