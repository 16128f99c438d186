#include "cloud/AccessRules.h"

#include "cloud/Collections.h"
#include "cloud/GuildRules.h"
#include "core/constants/Social.h"
#include "core/FeatureTypes.h"
#include "core/GameDate.h"
#include "engine/documents/AccountRegister.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>

namespace lantern {

namespace {

using Changes = std::span<const DocumentChange>;
using Names = std::span<const std::string_view>;

// What stands behind the user's id in the id of one of his own documents; none when it is not his.
std::optional<std::string> FindOwnPart(const DocumentRequest& request, const std::string& id)
{
    if (request.user.empty() || !id.starts_with(request.user))
        return std::nullopt;
    return id.substr(request.user.size());
}

bool IsServerSuffix(std::string_view text)
{
    const auto& servers = EnumMembers<ServerType>();
    return std::any_of(servers.begin(), servers.end(),
                       [&](ServerType server) { return GetServerSuffix(server) == text; });
}

// --- shared by several collections ---

Refusal Everybody(const DocumentRequest&, const DocumentReference&, Document&)
{
    return {};
}

Refusal SignedInPlayers(const DocumentRequest& request, const DocumentReference&, Document&)
{
    if (request.user.empty())
        return "only signed-in players read this";
    return {};
}

Refusal OnlyTheWorld(const DocumentRequest&, const DocumentChange&, Changes)
{
    return "only operators and the world's own work write this";
}

// An arena team: the id is the player's, followed by his server where several servers share the collection.
Refusal OnlyItsOwner(const DocumentRequest& request, const DocumentChange& change, Changes)
{
    const auto part = FindOwnPart(request, change.document.id);
    if (!part || !(part->empty() || IsServerSuffix(*part) || *part == "_KOR1"))
        return "only its owner writes this";
    return {};
}

// --- what is saved of a player ---

// Others see what the screen about a player shows.
constexpr std::string_view PublicMaps[] = {"AAUserData", "Guild", "CharDeck", "Char"};
constexpr std::string_view PublicUserData[] = {"NickName", "Level", "StageBest", "ProfileID", "CostumeID", "DeckID"};

// Marks that operators set: an account that is closed, and the last day without the right to chat.
constexpr std::string_view BlockMarks[] = {"Block", "block"};
constexpr std::string_view ChatBanMark = "ChatBlockTime";

void KeepOnly(Document& map, Names names)
{
    Document kept;
    for (const std::string_view name : names)
        if (Value* value = map.Find(name))
            kept.Set(name, std::move(*value));
    map = std::move(kept);
}

Refusal ReadUser(const DocumentRequest& request, const DocumentReference& document, Document& content)
{
    if (FindOwnPart(request, document.id))
        return {};
    if (request.user.empty() || !IsUserId(document.id))
        return "only its owner reads this";
    KeepOnly(content, PublicMaps);
    if (content.Has("AAUserData"))
        KeepOnly(content.Map("AAUserData"), PublicUserData);
    return {};
}

Refusal WriteReceipts(const DocumentChange& change)
{
    for (const auto& [name, value] : change.before)
        if (name != "AAUID" && name != "AANickName")
            return "a receipt stays as it is";
    return {};
}

Refusal WriteUser(const DocumentRequest& request, const DocumentChange& change, Changes)
{
    const auto part = FindOwnPart(request, change.document.id);
    if (part == "ReceiptID")
        return WriteReceipts(change);
    if (part == "DeviceID" || part == "Log")
        return {};
    if (part != "")
        return "only its owner writes this";
    for (const std::string_view mark : BlockMarks)
        if (change.before.Has(mark) || change.after.Has(mark))
            return "only operators set or lift a block"; // deleting the document would lift it too
    if (change.exists && (change.before.Has(ChatBanMark) || change.after.Has(ChatBanMark)))
        return "only operators set or lift a chat ban";
    return {};
}

// --- nicknames ---

Refusal WriteNickName(const DocumentRequest& request, const DocumentChange& change, Changes)
{
    const auto part = FindOwnPart(request, change.document.id);
    if (!part || !IsServerSuffix(*part))
        return "players only name themselves";
    const std::string* name = change.after.Find<std::string>("NickName");
    if (!name)
        return {};
    if (*name != LowerName(*name))
        return "nicknames are kept in lower case, so that they can be compared";
    const auto holders = request.documents.Query(DocumentQuery(change.document.collection, "NickName").Equals(*name));
    if (holders.size() > 1)
        return "this nickname is taken";
    return {};
}

bool IsOwnNickName(const DocumentRequest& request, std::string_view name)
{
    if (name == GameConstants::DefaultNickName) // nobody can claim it
        return true;
    const DocumentQuery query(std::string(Collections::NickName), "NickName");
    const auto holders = request.documents.Query(DocumentQuery(query).Equals(LowerName(name)));
    return std::any_of(holders.begin(), holders.end(),
                       [&](const DocumentSnapshot& holder) { return FindOwnPart(request, holder.id).has_value(); });
}

// --- chat: each message is a field "SECONDS:NICKNAME" of its channel's document ---

constexpr std::string_view GuildChannel = "zGuild_";
constexpr int64_t ChatClockTolerance = 60; // seconds

bool IsBannedFromChat(const DocumentRequest& request)
{
    const auto& servers = EnumMembers<ServerType>(); // all servers talk in the same channels
    return std::any_of(servers.begin(), servers.end(), [&](ServerType server) {
        const std::string mark(ChatBanMark);
        const DocumentReference user{OfServer(Collections::User, server), request.user};
        return request.documents.Get(user, {mark}).data.Get<int64_t>(mark, 0) >= GameUtil::GetServerDateKey();
    });
}

Refusal UseChannel(const DocumentRequest& request, std::string_view channel)
{
    if (request.user.empty())
        return "only signed-in players chat";
    if (channel.starts_with(GuildChannel))
        return IsGuildMember(request, channel.substr(GuildChannel.size())) ? Refusal()
                                                                           : "only members use this channel";
    return ParseEnum<ChatCountry>(channel) ? Refusal() : "there is no such channel";
}

Refusal ReadChat(const DocumentRequest& request, const DocumentReference& document, Document&)
{
    return UseChannel(request, document.id);
}

Refusal WriteChat(const DocumentRequest& request, const DocumentChange& change, Changes)
{
    if (const Refusal refusal = UseChannel(request, change.document.id))
        return refusal;
    if (!change.document.id.starts_with(GuildChannel) && IsBannedFromChat(request))
        return "this player may not chat";
    if (change.after.Size() != 1)
        return "one message at a time, and none is deleted";

    const auto& [field, message] = *change.after.begin();
    const size_t colon = field.find(':');
    int64_t seconds = 0;
    std::from_chars(field.data(), field.data() + std::min(colon, field.size()), seconds);
    if (colon == std::string::npos || std::abs(seconds - GameUtil::GetServerTimeSeconds()) > ChatClockTolerance)
        return "a message bears the time at which it is sent";
    if (!IsOwnNickName(request, std::string_view(field).substr(colon + 1)))
        return "a message bears its sender's nickname";
    if (!message.As<Document>() || message.As<Document>()->Get<std::string>("U", "") != request.user)
        return "a message bears its sender's id";
    // A second message within one second takes the place of the first.
    for (const auto& [name, old] : change.before)
        if (name != field || !old.As<Document>() || old.As<Document>()->Get<std::string>("U", "") != request.user)
            return "nobody changes what others said";
    return {};
}

// --- the table ---

enum class Split
{
    None,
    ByServer,
    ByGroup
};

struct Rule
{
    std::string_view collection;
    Split split;
    Refusal (*read)(const DocumentRequest&, const DocumentReference&, Document& content);
    Refusal (*write)(const DocumentRequest&, const DocumentChange&, Changes);
};

constexpr Rule Rules[] = {
    {Collections::Login, Split::None, Everybody, OnlyTheWorld},
    {Collections::User, Split::ByServer, ReadUser, WriteUser},
    {Collections::NickName, Split::None, SignedInPlayers, WriteNickName},
    {Collections::Arena, Split::ByServer, SignedInPlayers, OnlyItsOwner},
    {Collections::ArenaGlobal, Split::ByGroup, SignedInPlayers, OnlyItsOwner},
    {Collections::Ranking, Split::ByServer, SignedInPlayers, OnlyTheWorld},
    {Collections::RankingArenaGlobal, Split::ByGroup, SignedInPlayers, OnlyTheWorld},
    {Collections::Chat, Split::None, ReadChat, WriteChat},
    {Collections::SystemChat, Split::None, SignedInPlayers, OnlyTheWorld},
    {Collections::Guild, Split::ByGroup, SignedInPlayers, CheckGuildChange},
    {Collections::GuildRanking, Split::ByGroup, SignedInPlayers, OnlyTheWorld},
    {Collections::GuildName, Split::None, SignedInPlayers, CheckGuildNameChange},
};

const Rule* FindRule(std::string_view collection)
{
    for (const Rule& rule : Rules) {
        if (!collection.starts_with(rule.collection))
            continue;
        const std::string_view suffix = collection.substr(rule.collection.size());
        if (suffix.empty() || (rule.split == Split::ByServer && IsServerSuffix(suffix)) ||
            (rule.split == Split::ByGroup && suffix == "2"))
            return &rule;
    }
    return nullptr;
}

} // namespace

Refusal AccessRules::CheckRead(const DocumentRequest& request, const DocumentReference& document,
                               Document& content) const
{
    const Rule* rule = FindRule(document.collection);
    return rule ? rule->read(request, document, content) : "there is no collection " + document.collection;
}

Refusal AccessRules::CheckWrite(const DocumentRequest& request, std::span<const DocumentChange> changes) const
{
    for (const DocumentChange& change : changes) {
        const Rule* rule = FindRule(change.document.collection);
        if (!rule)
            return "there is no collection " + change.document.collection;
        if (const Refusal refusal = rule->write(request, change, changes))
            return change.document.collection + "/" + change.document.id + ": " + *refusal;
    }
    return {};
}

} // namespace lantern
