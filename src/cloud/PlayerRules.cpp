#include "cloud/PlayerRules.h"

#include "cloud/Collections.h"
#include "cloud/DocumentSchema.h"
#include "cloud/GuildRules.h"
#include "cloud/Moderation.h"
#include "cloud/NameClaims.h"
#include "cloud/RankingLimits.h"
#include "core/BattleTypes.h"
#include "core/constants/Social.h"
#include "core/GameDate.h"
#include "engine/documents/AccountRegister.h"
#include "features/arena/ArenaUserEntry.h"
#include "features/social/NameRules.h"
#include "player/PlayerFields.h"

#include <algorithm>
#include <fmt/format.h>

namespace lantern {

namespace {

using Changes = std::span<const DocumentChange>;
using Names = std::span<const std::string_view>;

// What follows the user's id in a document's id; none when the document isn't the user's own.
std::optional<std::string_view> FindOwnSuffix(const AccessContext& context, std::string_view id)
{
    if (context.user.empty() || !id.starts_with(context.user))
        return std::nullopt;
    return id.substr(context.user.size());
}

// The server whose collection this is.
std::optional<ServerType> FindServerOf(std::string_view collection, std::string_view base)
{
    return FindServer(collection.substr(std::min(base.size(), collection.size())));
}

// --- the player's own document ---

// What other players can read.
constexpr std::string_view PublicFields[] = {PlayerField::Profile, PlayerField::Guild, PlayerField::Decks,
                                             PlayerField::Heroes};
constexpr std::string_view PublicUserDataFields[] = {PlayerField::NickName,  PlayerField::Level,
                                                     PlayerField::StageBest, PlayerField::ProfileId,
                                                     PlayerField::CostumeId, PlayerField::DeckIndex};

void KeepFields(Document& map, Names names)
{
    Document kept;
    for (const std::string_view name : names)
        if (Value* value = map.Find(name))
            kept.Set(name, std::move(*value));
    map = std::move(kept);
}

Refusal CheckReceipts(const DocumentChange& change)
{
    for (const auto& [name, receipt] : change.before)
        if (name != PlayerField::UserId && name != "AANickName")
            return fmt::format("\"{}\" can't be changed: receipts can only be added", ShortenName(name));
    return {};
}

// Removing the document isn't allowed either: a new one would lack these fields.
Refusal CheckOperatorFields(const AccessContext& context, const DocumentChange& change)
{
    for (const std::string& field : BlockFields)
        if (change.before.Has(field) || change.after.Has(field))
            return fmt::format("only operators can change \"{}\", which blocks an account", field);
    const int64_t lastDay = change.before.Get<int64_t>(ChatBanField, 0);
    const bool bOver = !change.exists && lastDay < GameUtil::GetServerDateKey(context.now);
    if ((change.before.Has(ChatBanField) && !bOver) || change.after.Has(ChatBanField))
        return fmt::format("only operators can change \"{}\", a chat ban", ChatBanField);
    return {};
}

Refusal CheckName(const AccessContext& context, const DocumentChange& change, ServerType server)
{
    const std::string* name = change.after.GetMap(PlayerField::Profile).Find<std::string>(PlayerField::NickName);
    const std::string* before = change.before.GetMap(PlayerField::Profile).Find<std::string>(PlayerField::NickName);
    if (!name || *name == GameConstants::DefaultNickName || (before && *before == *name))
        return {};
    const DocumentReference claim{std::string(Collections::NickName), context.user + GetServerSuffix(server)};
    const Document claimed = context.documents.Get(claim).data;
    const std::string* claimedName = claimed.Find<std::string>("Name");
    if (claimedName ? *claimedName != *name : claimed.Get<std::string>("NickName", "") != LowerName(*name))
        return "\"AAUserData.NickName\" must be the name that the player's document in 3NickName claims";
    return {};
}

double GetRating(const Document& user, BattleType arena)
{
    const Value* rating = FindRating(user, arena);
    return rating ? rating->AsNumber().value_or(0) : 0;
}

// Ratings rise by matches, and each match takes a ticket.
Refusal CheckRatings(const DocumentChange& change)
{
    constexpr int64_t MaxMatches = 50; // in one save, after an outage
    for (const BattleType arena : {BattleType::ARENA, BattleType::ARENA_GLOBAL}) {
        const double rise = GetRating(change.after, arena) - GetRating(change.before, arena);
        const auto getUsed = [&](const Document& user) {
            return user.GetMap(PlayerField::Dungeons).GetMap(EnumName(arena)).Get<int64_t>("Ticket_Used", 0);
        };
        const double matches = static_cast<double>(getUsed(change.after)) - static_cast<double>(getUsed(change.before));
        if (rise > 0 && rise > std::clamp(matches, 0.0, double(MaxMatches)) * GameConstants::ArenaRatingStake)
            return fmt::format("\"Dungeon.{}.VN0\" rises by {} for each \"Ticket_Used\" at most, {} times at once",
                               EnumName(arena), GameConstants::ArenaRatingStake, MaxMatches);
    }
    return {};
}

// The documents of an account that can become large, on all servers.
std::vector<DocumentReference> ListLargeDocuments(const std::string& user)
{
    std::vector<DocumentReference> documents;
    for (const ServerType server : EnumMembers<ServerType>()) {
        documents.push_back({OfServer(Collections::User, server), user});
        documents.push_back({OfServer(Collections::User, server), user + "ReceiptID"});
        documents.push_back(GetArenaTeam(BattleType::ARENA, user, server));
        documents.push_back(GetArenaTeam(BattleType::ARENA_GLOBAL, user, server));
    }
    return documents;
}

// A player who leaves or changes the guild has to remove the entry there: no player is in two guilds at once.
Refusal CheckGuild(const AccessContext& context, const DocumentChange& change, ServerType server)
{
    const std::string before = GetGuildName(change.before);
    if (before.empty() || GetGuildName(change.after) == before)
        return {};
    if (!IsInGuild(context, before, server))
        return {};
    return fmt::format("\"Guild.GuildName\" stays \"{}\" as long as that guild has an entry of the player",
                       ShortenName(before));
}

} // namespace

// --- for other rules ---

std::optional<ServerType> FindServer(std::string_view suffix)
{
    if (suffix.empty())
        return ServerType::KOR1;
    for (const ServerType server : EnumMembers<ServerType>())
        if (suffix.substr(1) == EnumName(server) && suffix.front() == '_')
            return server;
    return std::nullopt;
}

Document ReadOwnUser(const AccessContext& context, ServerType server, const char* field)
{
    return context.documents.Get({OfServer(Collections::User, server), context.user}, {field}).data;
}

bool IsOwnNickName(const AccessContext& context, ServerType server, std::string_view name)
{
    return name == GameConstants::DefaultNickName ||
           GetNickName(ReadOwnUser(context, server, PlayerField::Profile)) == name;
}

// The user's documents on all servers.
std::vector<DocumentSnapshot> ReadOwnUsers(const AccessContext& context, const std::vector<std::string>& fields)
{
    std::vector<DocumentReference> users;
    for (const ServerType server : EnumMembers<ServerType>())
        users.push_back({OfServer(Collections::User, server), context.user});
    return context.documents.GetAll(users, fields);
}

bool IsBlockedAccount(const AccessContext& context)
{
    return std::ranges::any_of(ReadOwnUsers(context, BlockFields),
                               [](const DocumentSnapshot& user) { return HasBlockField(user.data); });
}

bool IsBannedFromChat(const AccessContext& context)
{
    const int today = GameUtil::GetServerDateKey(context.now);
    return std::ranges::any_of(ReadOwnUsers(context, {ChatBanField}), [&](const DocumentSnapshot& user) {
        return user.data.Get<int64_t>(ChatBanField, 0) >= today;
    });
}

// --- the rules ---

Refusal CheckAccountSize(const AccessContext& context, Changes changes)
{
    // On a server, a new player takes 48,000 bytes, and one who has everything 65,000, arena teams another 60,000, and
    // each purchase 200.
    constexpr double FirstBytes = 800'000;
    constexpr double BytesPerDay = 20'000;
    constexpr size_t Step = 1'000; // measuring all documents for each save would be slow
    const bool bGrown = std::ranges::any_of(changes, [&](const DocumentChange& change) {
        return FindOwnSuffix(context, change.document.id) && change.bytes / Step > change.bytesBefore / Step;
    });
    if (!bGrown)
        return {};
    const double limit = FirstBytes + BytesPerDay * GetAccountAgeDays(context.user, context.now);
    const size_t bytes = context.measure(ListLargeDocuments(context.user));
    if (static_cast<double>(bytes) <= limit)
        return {};
    return fmt::format("all documents of an account of this age can have {:.0f} bytes at most, not {}", limit, bytes);
}

Refusal CheckUserRead(const AccessContext& context, const DocumentReference& document, Document& content)
{
    if (FindOwnSuffix(context, document.id))
        return {};
    if (context.user.empty() || !IsUserId(document.id))
        return "only the player whose id begins its name can read this";
    KeepFields(content, PublicFields);
    if (content.Has(PlayerField::Profile))
        KeepFields(content.Map(PlayerField::Profile), PublicUserDataFields);
    return {};
}

Refusal CheckUserWrite(const AccessContext& context, const DocumentChange& change, Changes)
{
    const auto suffix = FindOwnSuffix(context, change.document.id);
    const auto server = FindServerOf(change.document.collection, Collections::User);
    if (!suffix || !server || (!suffix->empty() && *suffix != "ReceiptID" && *suffix != "DeviceID"))
        return "players can write only documents named by their own id, alone or with DeviceID or ReceiptID appended";
    if (!suffix->empty() && (change.after.Has(PlayerField::Profile) ||
                             change.after.Has(PlayerField::Dungeons))) // rankings look through all
        return "\"AAUserData\" and \"Dungeon\" belong into the document named by the player's id alone";
    if (*suffix == "ReceiptID")
        return CheckReceipts(change);
    if (*suffix == "DeviceID")
        return {};
    if (const Refusal refusal = CheckOperatorFields(context, change))
        return refusal;
    if (const Refusal refusal = CheckName(context, change, *server))
        return refusal;
    if (const Refusal refusal = CheckRatings(change))
        return refusal;
    return CheckGuild(context, change, *server);
}

Refusal CheckNickNameChange(const AccessContext& context, const DocumentChange& change, Changes)
{
    const auto suffix = FindOwnSuffix(context, change.document.id);
    const auto server = suffix ? FindServer(*suffix) : std::nullopt;
    if (!server || *suffix != GetServerSuffix(*server))
        return "players can write only the claim named by their own id, with the server's suffix appended";
    if (!change.exists)
        return "a claim can be changed, but not removed";
    const Document claim = context.documents.Get(change.document).data;
    const std::string name = claim.Get<std::string>("Name", "");
    if (ValidateName(name) || IsReservedNickName(name))
        return "\"Name\" must have 2 to 12 letters or digits, and be none of the reserved names";
    for (const auto& [field, value] : MakeNickNameClaim(context.user, name))
        if (const Value* claimed = claim.Find(field); !claimed || *claimed != value)
            return fmt::format("\"{}\" must be what MakeNickNameClaim makes of \"Name\"", field);
    if (IsNameTaken(context.documents, NickNames, name, change.document.id))
        return "\"Name\" belongs to another player, or is too similar to that name";
    if (!IsOwnNickName(context, *server, name))
        return "\"Name\" must be \"AAUserData.NickName\" of the player's own document, too";
    return {};
}

Refusal CheckArenaTeamChange(const AccessContext& context, const DocumentChange& change, Changes)
{
    const auto suffix = FindOwnSuffix(context, change.document.id);
    const bool bGlobal = change.document.collection.starts_with(Collections::ArenaGlobal);
    const auto server = !suffix   ? std::nullopt
                        : bGlobal ? FindServer(*suffix)
                                  : FindServerOf(change.document.collection, Collections::Arena);
    if (!server || suffix->empty() == bGlobal) // where servers share a collection, the id names the server
        return fmt::format("players can write only the team named by their own id{}", bGlobal ? " and server" : "");
    if (bGlobal && change.exists && change.document.collection != OfGroup(Collections::ArenaGlobal, *server))
        return "a team belongs into the collection of its own server's group";
    const std::string* name = change.after.Find<std::string>(ArenaField::NickName);
    if (name && !IsOwnNickName(context, *server, *name))
        return "\"1NickName\" must be \"AAUserData.NickName\" of the owner's document";
    if (change.after.Get(PlayerField::UserId, context.user) != context.user)
        return "\"AAUID\" must be the owner's id";
    if (const Value* rating = change.after.Find(ArenaField::Rating)) {
        const Document user = ReadOwnUser(context, *server, PlayerField::Dungeons);
        const BattleType arena = bGlobal ? BattleType::ARENA_GLOBAL : BattleType::ARENA;
        if (rating->AsNumber() != GetRating(user, arena))
            return fmt::format("\"2Rating\" must be \"Dungeon.{}.VN0\" of the owner's document", EnumName(arena));
    }
    return {};
}

} // namespace lantern
