#include "cloud/WorldMaintenance.h"

#include "cloud/ChatRules.h"
#include "cloud/Collections.h"
#include "cloud/GuildFields.h"
#include "cloud/LoginDocument.h"
#include "cloud/Moderation.h"
#include "cloud/RankingLimits.h"
#include "cloud/WorldBots.h"
#include "cloud/WorldClock.h"
#include "core/constants/Social.h"
#include "core/FeatureTypes.h"
#include "core/GameDate.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/arena/RankingService.h"
#include "features/guild/GuildInfo.h"
#include "features/guild/GuildWarOpponent.h"
#include "player/PlayerFields.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <vector>

namespace lantern {

namespace {

constexpr size_t RankedPlayers = 1000;
constexpr size_t RankedGuilds = 100;
constexpr size_t MaxRankedBytes = 1'000'000; // the access rules allow less, but older worlds may have more
constexpr size_t FieldsPerStep = 100;

// --- rankings ---

// Where a ranking finds what it lists: in the players' own documents or in their arena teams.
struct RankingSource
{
    BattleType type;
    std::string ranking;
    std::string rating;
    std::string nickName;
    std::string level;
};
RankingSource FindSource(const RankingInfo& ranking)
{
    const std::string document(ranking.document);
    if (ranking.value.empty())
        return {ranking.type, document, ArenaField::Rating, ArenaField::NickName, ArenaField::Level};
    const std::string profile = std::string(PlayerField::Profile) + ".";
    return {ranking.type, document, std::string(ranking.value), profile + PlayerField::NickName,
            profile + PlayerField::Level};
}
constexpr std::int64_t HighestGuildRating =
    GameConstants::GuildWeeklyRatingLimit * GuildInfo::GetMaxMembers(GameConstants::GuildLevelLimit) +
    7 * GuildWarOpponent::MaxBonus;

std::string GetTopField(const std::string& path)
{
    return path.substr(0, path.find('.'));
}

void CopyField(Document& entry, std::string_view name, const Document& source, std::string_view path)
{
    if (const Value* value = source.FindPath(path))
        entry.Set(name, *value);
}

// Adds steps that write these fields, some of them in each.
void AddWrites(MaintenanceSteps& steps, const DocumentReference& document, const Document& fields)
{
    Document part;
    const auto addStep = [&] {
        if (!part.IsEmpty())
            steps.push_back([document, part](DocumentTransaction& documents) { documents.Merge(document, part); });
        part.Clear();
    };
    for (const auto& [name, value] : fields) {
        part.Set(name, value);
        if (part.Size() == FieldsPerStep)
            addStep();
    }
    addStep();
}

// Replaces the list in the document, whose fields are "0", "1" ... Writes only entries that have changed.
void ReplaceList(DocumentReader& documents, MaintenanceSteps& steps, const DocumentReference& document,
                 std::vector<Document> entries)
{
    const Document before = documents.Get(document).data;
    Document changes;
    for (const auto& [index, entry] : before)
        changes.Set(index, DeleteField);
    for (size_t index = 0; index < entries.size(); ++index) {
        const std::string name = std::to_string(index);
        entries[index].Set("Rank", index + 1);
        if (const Document* old = before.Find<Document>(name); old && *old == entries[index])
            changes.Erase(name);
        else
            changes.Set(name, std::move(entries[index]));
    }
    AddWrites(steps, document, changes);
}

// Half of the bots: a player sees the first hundred ranks, and in a new world friends should be among them.
bool IsUnrankedBot(const std::string& player)
{
    return std::ranges::any_of(GetBots(),
                               [&](const Bot& bot) { return bot.number % 2 == 1 && player.starts_with(bot.id); });
}

// Skips blocked players and those with implausible scores. Keeps only what the ranking shows, and reads few documents
// at once, since each may be as large as the access rules allow.
std::vector<DocumentSnapshot> FindBest(DocumentReader& documents, const RankingSource& source,
                                       const std::string& players, UtcTime now)
{
    constexpr size_t BatchSize = 8;
    std::vector<std::string> fields = BlockFields;
    for (const std::string& path : {source.rating, source.nickName, source.level})
        fields.push_back(GetTopField(path));
    std::vector<DocumentSnapshot> best;
    for (size_t limit = RankedPlayers, index = 0;; limit *= 2) {
        const std::vector<DocumentSnapshot> found =
            documents.Query(DocumentQuery(players, source.rating)
                                .Above(0)
                                .Below(GetPlausibleMaximum(source.type, UnknownAccountAge))
                                .HighestBy(source.rating)
                                .Limit(limit)
                                .UpTo(MaxRankedBytes)
                                .Select({"-"}));
        while (index < found.size() && best.size() < RankedPlayers) {
            std::vector<DocumentReference> next;
            for (; index < found.size() && next.size() < BatchSize; ++index)
                next.push_back({players, found[index].id});
            for (const DocumentSnapshot& player : documents.GetAll(next, fields)) {
                if (HasBlockField(player.data) || IsUnrankedBot(player.id))
                    continue;
                Document shown;
                CopyField(shown, "Rating", player.data, source.rating);
                CopyField(shown, "NickName", player.data, source.nickName);
                CopyField(shown, "Level", player.data, source.level);
                const Value* rating = shown.Find("Rating");
                if (rating && rating->AsNumber().value_or(0) <= GetPlausibleMaximum(source.type, player.id, now))
                    best.push_back({player.id, true, std::move(shown)});
            }
        }
        best.resize(std::min(best.size(), RankedPlayers));
        if (found.size() < limit || best.size() == RankedPlayers)
            return best;
    }
}

void RankPlayers(DocumentReader& documents, MaintenanceSteps& steps, const RankingSource& source,
                 const std::string& players, const std::string& rankings, ServerType server, UtcTime now)
{
    std::vector<Document> entries;
    for (DocumentSnapshot& player : FindBest(documents, source, players, now)) {
        // Where servers share a collection, the id is "ID_SERVER".
        const size_t end = std::min(player.id.find('_'), player.id.size());
        const auto ownServer = end < player.id.size() ? ParseEnum<ServerType>(player.id.substr(end + 1)) : server;
        Document& entry = entries.emplace_back(std::move(player.data));
        entry.Set(PlayerField::UserId, player.id.substr(0, end));
        entry.Set("Server", ToInt(ownServer.value_or(server)));
    }
    ReplaceList(documents, steps, {rankings, source.ranking}, std::move(entries));
}

DocumentReference GetGuildRanking(ServerType group, int week)
{
    return {OfGroup(Collections::GuildRanking, group), "Ranking_" + std::to_string(week)};
}

void RankGuilds(DocumentReader& documents, MaintenanceSteps& steps, ServerType group, int week)
{
    const std::string field = GetRatingKey(week);
    const std::string rating = field + "." + GuildField::Rating;
    const auto query = DocumentQuery(OfGroup(Collections::Guild, group), rating)
                           .Above(0)
                           .Below(HighestGuildRating + 1)
                           .HighestBy(rating)
                           .Limit(RankedGuilds)
                           .UpTo(MaxRankedBytes)
                           .Select({field, GuildField::Data});
    std::vector<Document> entries;
    for (const DocumentSnapshot& guild : documents.Query(query)) {
        const Document& data = guild.data.GetMap(GuildField::Data);
        entries.push_back({{"GuildName", guild.id},
                           {"Level", GetLevel(guild.data)},
                           {"MarkIndex", data.Get<int64_t>(GuildField::MarkIndex, 0)}});
        CopyField(entries.back(), "Rating", guild.data, rating);
    }
    ReplaceList(documents, steps, GetGuildRanking(group, week), std::move(entries));
}

// --- expired data ---

// Data with a future time comes from a wrong clock, and would otherwise stay the newest until then.
struct MaintenanceTime
{
    explicit MaintenanceTime(UtcTime time) : time(time), seconds(GameUtil::GetServerTimeSeconds(time)) {}
    static constexpr int64_t Tolerance = 2 * 60 * 60; // maintenance may take long, and newer data must stay
    bool IsBefore(int64_t other) const { return other > seconds + Tolerance; }

    UtcTime time;
    int64_t seconds;
};

// Messages are fields that begin with their time, so the oldest come first.
void ClearMessages(DocumentReader& documents, MaintenanceSteps& steps, const DocumentReference& channel,
                   const MaintenanceTime& now)
{
    const Document messages = documents.Get(channel).data;
    const size_t tooMany = messages.Size() - std::min(messages.Size(), KeptMessages);
    Document gone;
    for (size_t index = 0; const auto& [name, message] : messages) {
        int64_t time = 0;
        std::from_chars(name.data(), name.data() + name.size(), time);
        if (index++ < tooMany || now.IsBefore(time))
            gone.Set(name, DeleteField);
    }
    AddWrites(steps, channel, gone);
}

// Marks the fields whose name contains a date before `oldest` for deletion.
void MarkOldFields(const Document& map, int oldest, Document& marks)
{
    constexpr std::size_t DateLength = 8;
    for (const auto& [name, value] : map) {
        const std::size_t begin = std::min(name.find_first_of("0123456789"), name.size());
        int date = 0;
        const auto end = std::from_chars(name.data() + begin, name.data() + name.size(), date).ptr;
        if (end - name.data() == static_cast<std::ptrdiff_t>(begin + DateLength) && date < oldest)
            marks.Set(name, DeleteField);
    }
}

void ClampFutureVisit(const Document& map, Document& marks, const MaintenanceTime& now)
{
    if (now.IsBefore(map.Get<int64_t>(GuildField::LastVisit, 0)))
        marks.Set(GuildField::LastVisit, now.seconds);
}

// Ratings are needed until the end of the next week, war days until the end of the next day.
Document FindOldGuildFields(const Document& guild, const MaintenanceTime& now)
{
    const int lastWeek = GameUtil::GetWeekKey(1, now.time);
    Document marks;
    MarkOldFields(guild, lastWeek, marks);
    MarkOldFields(guild.GetMap(GuildField::War), GameUtil::GetDateNumberAfterDays(-1, now.time),
                  marks.Map(GuildField::War));
    ClampFutureVisit(guild.GetMap(GuildField::Data), marks.Map(GuildField::Data), now);
    for (const auto& [key, member] : GetMembers(guild))
        if (const Document* entry = member.As<Document>()) {
            MarkOldFields(*entry, lastWeek, marks.Map(GuildField::Members).Map(key));
            ClampFutureVisit(*entry, marks.Map(GuildField::Members).Map(key), now);
        }
    return marks;
}

// Looks only at guilds with visits since the last maintenance: the others haven't changed.
void ClearGuilds(DocumentReader& documents, MaintenanceSteps& steps, ServerType group, const MaintenanceTime& now,
                 int64_t lastTime)
{
    const std::string collection = OfGroup(Collections::Guild, group);
    const auto visited = DocumentQuery(collection, GetGuildDataPath(GuildField::LastVisit))
                             .AtLeast(lastTime - MaintenanceTime::Tolerance)
                             .Select({"-"});
    for (const DocumentSnapshot& found : documents.Query(visited)) {
        const DocumentSnapshot guild = documents.Get({collection, found.id});
        ClearMessages(documents, steps, {std::string(Collections::Chat), GetGuildChannel(guild.id)}, now);
        // Another step may have removed the guild meanwhile: deletion markers alone don't create a document.
        Document marks = FindOldGuildFields(guild.data, now);
        if (Document copy = guild.data; Merge(copy, marks))
            steps.push_back([document = DocumentReference{collection, guild.id}, now](DocumentTransaction& documents) {
                const DocumentSnapshot guild = documents.Get(document);
                if (guild.exists)
                    documents.Merge(document, FindOldGuildFields(guild.data, now));
            });
    }
}

void ClearGuildRankings(DocumentReader& documents, MaintenanceSteps& steps, ServerType group, UtcTime now)
{
    constexpr int KeptWeeks = 2;
    constexpr int WeeksPerYear = 53; // rankings that are older stay, in worlds that weren't used for longer
    for (int week = KeptWeeks; week < WeeksPerYear; ++week) {
        const DocumentReference ranking = GetGuildRanking(group, GameUtil::GetWeekKey(week, now));
        if (documents.Get(ranking, {"0"}).exists)
            steps.push_back([ranking](DocumentTransaction& documents) { documents.Remove(ranking); });
    }
}

void DeleteExpiredData(DocumentReader& documents, MaintenanceSteps& steps, UtcTime time)
{
    const DocumentReference notes{std::string(Collections::World), "Upkeep"};
    const int64_t lastTime = documents.Get(notes).data.Get<int64_t>("Cleared", 0);
    const MaintenanceTime now(time);
    ClearMessages(documents, steps, {std::string(Collections::SystemChat), "SYSTEM"}, now);
    for (const ChatCountry country : EnumMembers<ChatCountry>())
        ClearMessages(documents, steps, {std::string(Collections::Chat), std::string(EnumName(country))}, now);
    for (const ServerType group : ServerGroups) {
        ClearGuilds(documents, steps, group, now, lastTime);
        ClearGuildRankings(documents, steps, group, time);
    }
    steps.push_back([=](DocumentTransaction& documents) { documents.Merge(notes, {{"Cleared", now.seconds}}); });
}

} // namespace

void InitializeWorld(DocumentTransaction& documents)
{
    // Every version of the game may start here, until an operator says otherwise.
    documents.Merge(LoginDocument, {{LoginField::LowestVersion, "0.0.0"}});
    TrustClock(documents, Clock::Get().GetUtcNow());
}

MaintenanceSteps MaintainWorld(DocumentReader& documents, UtcTime now)
{
    MaintenanceSteps steps;
    for (const ServerType server : EnumMembers<ServerType>())
        for (const RankingInfo& ranking : RankingService::GetInfos())
            if (!ranking.value.empty())
                RankPlayers(documents, steps, FindSource(ranking), OfServer(Collections::User, server),
                            OfServer(Collections::Ranking, server), server, now);
    for (const ServerType group : ServerGroups) {
        for (const RankingInfo& ranking : RankingService::GetInfos())
            if (ranking.value.empty())
                RankPlayers(documents, steps, FindSource(ranking), OfGroup(Collections::ArenaGlobal, group),
                            OfGroup(Collections::RankingArenaGlobal, group), group, now);
        RankGuilds(documents, steps, group, GameUtil::GetWeekKey(0, now));
        RankGuilds(documents, steps, group, GameUtil::GetWeekKey(1, now));
    }
    if (IsClockTrusted(documents, now))
        DeleteExpiredData(documents, steps, now);
    steps.push_back([now](DocumentTransaction& documents) { RecordClock(documents, now); });
    return steps;
}

} // namespace lantern
