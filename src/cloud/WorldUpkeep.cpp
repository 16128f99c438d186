#include "cloud/WorldUpkeep.h"

#include "cloud/Collections.h"
#include "core/FeatureTypes.h"
#include "core/GameDate.h"

#include <algorithm>
#include <charconv>
#include <vector>

namespace lantern {

namespace {

constexpr size_t RankedPlayers = 1000;
constexpr size_t RankedGuilds = 100;
constexpr size_t KeptMessages = 200; // of a channel; players see the newest 50

// Where a ranking finds what it lists: in the players' own documents or in their arena teams.
struct RankingSource
{
    std::string ranking;
    std::string rating;
    std::string nickName;
    std::string level;
};
const RankingSource ServerRankings[] = {
    {"Stage", "AAUserData.StageBest", "AAUserData.NickName", "AAUserData.Level"},
    {"WorldBoss", "Dungeon.WORLDBOSS.VN0", "AAUserData.NickName", "AAUserData.Level"},
    {"Arena", "Dungeon.ARENA.VN0", "AAUserData.NickName", "AAUserData.Level"},
};
const RankingSource ArenaGlobalRanking = {"ArenaGlobal", "2Rating", "1NickName", "4Level"};

std::string GetTopField(const std::string& path)
{
    return path.substr(0, path.find('.'));
}

void CopyField(Document& entry, std::string_view name, const Document& source, std::string_view path)
{
    if (const Value* value = source.FindPath(path))
        entry.Set(name, *value);
}

// Puts a list "0", "1" ... in place of the one in the document.
void ReplaceList(DocumentTransaction& documents, const DocumentReference& document, std::vector<Document> entries)
{
    Document list;
    for (const auto& [place, entry] : documents.Get(document).data)
        list.Set(place, DeleteField);
    for (size_t place = 0; place < entries.size(); ++place) {
        entries[place].Set("Rank", place + 1);
        list.Set(std::to_string(place), std::move(entries[place]));
    }
    if (!list.IsEmpty())
        documents.Merge(document, list);
}

void RankPlayers(DocumentTransaction& documents, const RankingSource& source, const std::string& players,
                 const std::string& rankings, ServerType server)
{
    const auto query =
        DocumentQuery(players, source.rating)
            .Above(0)
            .HighestBy(source.rating)
            .Limit(RankedPlayers)
            .Select({GetTopField(source.rating), GetTopField(source.nickName), GetTopField(source.level)});
    std::vector<Document> entries;
    for (const DocumentSnapshot& player : documents.Query(query)) {
        // Where servers share a collection, the id is the player's and his server's: "ID_SERVER".
        const size_t end = std::min(player.id.find('_'), player.id.size());
        const auto ownServer = end < player.id.size() ? ParseEnum<ServerType>(player.id.substr(end + 1)) : server;
        Document& entry = entries.emplace_back();
        entry.Set("AAUID", player.id.substr(0, end));
        entry.Set("Server", ToInt(ownServer.value_or(server)));
        CopyField(entry, "NickName", player.data, source.nickName);
        CopyField(entry, "Level", player.data, source.level);
        CopyField(entry, "Rating", player.data, source.rating);
    }
    ReplaceList(documents, {rankings, source.ranking}, std::move(entries));
}

void RankGuilds(DocumentTransaction& documents, ServerType group, int week)
{
    const std::string field = "Rating_" + std::to_string(week);
    const std::string rating = field + ".Rating";
    const auto query = DocumentQuery(OfGroup(Collections::Guild, group), rating)
                           .Above(0)
                           .HighestBy(rating)
                           .Limit(RankedGuilds)
                           .Select({field, "GuildData"});
    std::vector<Document> entries;
    for (const DocumentSnapshot& guild : documents.Query(query)) {
        const Document& data = guild.data.GetMap("GuildData");
        entries.push_back({{"GuildName", guild.id},
                           {"Level", data.Get<int64_t>("Level", 1)},
                           {"MarkIndex", data.Get<int64_t>("MarkIndex", 0)}});
        CopyField(entries.back(), "Rating", guild.data, rating);
    }
    ReplaceList(documents, {OfGroup(Collections::GuildRanking, group), "Ranking_" + std::to_string(week)},
                std::move(entries));
}

// Messages are fields that begin with their time, so the oldest come first.
void ClearOldMessages(DocumentTransaction& documents, const DocumentReference& channel)
{
    const Document messages = documents.Get(channel).data;
    Document old;
    for (const auto& [name, message] : messages) {
        if (messages.Size() - old.Size() <= KeptMessages)
            break;
        old.Set(name, DeleteField);
    }
    if (!old.IsEmpty())
        documents.Merge(channel, old);
}

// Marks the fields that bear a day before `oldest` in their name.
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

// Ratings are asked for until the end of the next week, war days until the end of the next day.
void ClearOldGuildFields(DocumentTransaction& documents, const DocumentReference& guild)
{
    const Document data = documents.Get(guild).data;
    const int lastWeek = GameUtil::GetWeekKey(1);
    Document marks;
    MarkOldFields(data, lastWeek, marks);
    MarkOldFields(data.GetMap("GuildWar1"), GameUtil::GetDateNumberAfterDays(-1), marks.Map("GuildWar1"));
    for (const auto& [key, member] : data.GetMap("GuildMember"))
        if (const Document* entry = member.As<Document>())
            MarkOldFields(*entry, lastWeek, marks.Map("GuildMember").Map(key));
    documents.Merge(guild, marks);
}

void ClearAway(DocumentTransaction& documents)
{
    ClearOldMessages(documents, {std::string(Collections::SystemChat), "SYSTEM"});
    for (const ChatCountry country : EnumMembers<ChatCountry>())
        ClearOldMessages(documents, {std::string(Collections::Chat), std::string(EnumName(country))});
    for (const ServerType group : ServerGroups) {
        const auto everyGuild = DocumentQuery(OfGroup(Collections::Guild, group), "GuildData.EmptyMemberCount");
        for (const DocumentSnapshot& guild : documents.Query(DocumentQuery(everyGuild).Select({"GuildData"}))) {
            ClearOldMessages(documents, {std::string(Collections::Chat), "zGuild_" + guild.id});
            ClearOldGuildFields(documents, {everyGuild.collection, guild.id});
        }
    }
}

} // namespace

void FoundWorld(DocumentTransaction& documents)
{
    // Every version of the game may start here, until an operator says otherwise.
    documents.Merge({std::string(Collections::Login), "Data"}, {{"Google", "0.0.0"}});
}

void TendWorld(DocumentTransaction& documents)
{
    for (const ServerType server : EnumMembers<ServerType>())
        for (const RankingSource& source : ServerRankings)
            RankPlayers(documents, source, OfServer(Collections::User, server), OfServer(Collections::Ranking, server),
                        server);
    for (const ServerType group : ServerGroups) {
        RankPlayers(documents, ArenaGlobalRanking, OfGroup(Collections::ArenaGlobal, group),
                    OfGroup(Collections::RankingArenaGlobal, group), group);
        RankGuilds(documents, group, GameUtil::GetWeekKey(0));
        RankGuilds(documents, group, GameUtil::GetWeekKey(1));
    }
    ClearAway(documents);
}

} // namespace lantern
